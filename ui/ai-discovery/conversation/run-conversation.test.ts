/*
 * Runs the real conversation loop and store against a faked service on a faked clock. The stored
 * history has to be in place before the store is imported, since the tests expect the store to
 * begin with that history. One test follows a wait for music through to the next question, and the
 * other aborts the loop and lets time run on, to show that the store stays as it was.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import type { GenerateRequest, GenerateResponse } from '../discovery-records';

vi.mock('../../accounts/accounts', () => ({ accounts: Promise.resolve({}) }));
const ask = vi.fn<(request: GenerateRequest, signal: AbortSignal) => Promise<GenerateResponse>>();
// Vitest lifts this call above the imports, but the factory runs only when the module is first
// loaded. The dynamic imports below come after `ask` has its value; a static import would run the
// factory too early.
vi.mock('../ai-agents-api', () => ({ generatePlaylist: ask, AbandonedConversationError: class extends Error {} }));
vi.useFakeTimers();

/** What an earlier start of the application has left. */
const history = ['Party', 'Occasion?', 'wedding'].map((content, index) => ({
  role: index % 2 ? 'assistant' : 'user',
  content,
}));
const stored = { 'ai-agents-store': JSON.stringify({ state: { history, turnHints: [null, null] }, version: 1 }) };
vi.stubGlobal('window', {
  localStorage: { getItem: (key: keyof typeof stored) => stored[key] ?? null, setItem: () => undefined },
});
const { useAIAgentsStore } = await import('../ai-agents-store');
const { runConversation } = await import('./run-conversation');
const atStart = useAIAgentsStore.getState();

const hydrating = { status: 'hydrating', retryAfterSeconds: 5 };
const question = { status: 'more', followUpQuestion: 'Genres?' };

beforeEach(() => {
  // `true` replaces the whole state instead of merging, so nothing that one test has written
  // reaches the next.
  useAIAgentsStore.setState(atStart, true);
  ask.mockReset();
});

test('goes on after a restart where the user was', async () => {
  ask.mockResolvedValueOnce(hydrating).mockResolvedValueOnce(question);
  const end = runConversation(new AbortController().signal);
  // The service asked for 5 seconds: at 4,900 ms there must be no second request, and the 100 ms
  // after that bring it.
  await vi.advanceTimersByTimeAsync(4_900);
  expect(ask).toHaveBeenCalledTimes(1);
  await vi.advanceTimersByTimeAsync(100);
  expect(await end).toEqual({ do: 'rest' });
  // The last entry travels as the message and only the two before it as history. Both requests are
  // equal because a hydrating answer adds nothing to the history.
  const request = { message: 'wedding', history: history.slice(0, 2) };
  expect(ask.mock.calls.map(([sent]) => sent)).toEqual([request, request]);
  expect(useAIAgentsStore.getState().followUpQuestion).toBe('Genres?');
});

test.each([
  ['while the service thinks', []],
  ['while it fetches music', [hydrating]],
])('stopped %s, a late answer changes nothing', async (_when, answers) => {
  for (const answer of answers) ask.mockResolvedValueOnce(answer);
  // This answer takes no notice of the signal and comes after 10 seconds, long after the abort at
  // 1 second. In the second case the abort falls into the 5-second pause, so this is never called.
  ask.mockImplementation(() => new Promise((resolve) => setTimeout(resolve, 10_000, question)));
  const stop = new AbortController();
  const end = runConversation(stop.signal);
  await vi.advanceTimersByTimeAsync(1_000);
  stop.abort();
  await vi.advanceTimersByTimeAsync(60_000);
  expect(await end).toBeUndefined();
  expect(ask).toHaveBeenCalledTimes(1);
  expect(useAIAgentsStore.getState()).toMatchObject({ history, followUpQuestion: null });
});
