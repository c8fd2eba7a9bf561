/*
 * Checks how answers of the cloud service turn into results and errors, with a stubbed fetch in
 * place of the network. Accounts and build settings are mocked, and the module under test is
 * imported after that, so it sees the mocks.
 */
import { expect, test, vi } from 'vitest';

vi.mock('../accounts/accounts', () => ({ accounts: Promise.resolve({ idToken: async () => 'token' }) }));
vi.mock('../config/build-settings', () => ({ API_URL: 'https://cloud.example' }));
const { deleteGeneratedPlaylist, generatePlaylist, listGeneratedPlaylists } = await import('./ai-agents-api');

const send = vi.fn<typeof fetch>();
vi.stubGlobal('fetch', send);
/**
 * Objects are sent as JSON, strings as they are. null stays null, because a Response with status
 * 204 may not have a body.
 */
const answer = (status: number, body: string | object | null) =>
  send.mockResolvedValueOnce(new Response(typeof body === 'object' && body ? JSON.stringify(body) : body, { status }));

const unnamed = (status: number) => `AI Music Discovery API call failed (${status})`;

// Status 410 and the word "abandoned" are needed together: 410 with "gone" and 409 with
// "abandoned" both end in the general error.
test.each([
  [410, { status: 'abandoned', followUpMessage: 'Bye' }, 'AbandonedConversationError', 'Bye'],
  [410, { status: 'abandoned' }, 'AbandonedConversationError', 'Conversation abandoned'],
  [410, { status: 'gone', message: 'Too old' }, 'AIAgentsApiError', 'Too old'],
  [410, '', 'AIAgentsApiError', unnamed(410)],
  [409, { status: 'abandoned' }, 'AIAgentsApiError', unnamed(409)],
  [400, { message: 42 }, 'AIAgentsApiError', '42'],
  [500, '<html>Oops</html>', 'AIAgentsApiError', unnamed(500)],
])('%i with %o', async (status, body, name, message) => {
  answer(status, body);
  // The text bodies in the table are not JSON, so the error carries no payload for them.
  const payload = typeof body === 'object' ? body : undefined;
  await expect(generatePlaylist({ message: 'Party' })).rejects.toMatchObject({ name, message, status, payload });
});

test('an answer that leads nowhere is a failure', async () => {
  answer(200, { status: 'ready', tracks: [] });
  vi.spyOn(console, 'error').mockImplementation(() => undefined);
  await expect(generatePlaylist({ message: 'Party' })).rejects.toThrow('cannot read');
});

test('lists from the beginning, and needs no answer to a deletion', async () => {
  answer(200, { playlists: [] });
  await listGeneratedPlaylists();
  expect(send).toHaveBeenLastCalledWith(
    'https://cloud.example/ai/generated-playlists?skip=0&take=50',
    expect.anything(),
  );
  answer(204, null);
  await deleteGeneratedPlaylist('set-1');
});
