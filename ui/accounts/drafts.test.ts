/*
 * Checks that drafts survive a restart, stay apart for each user and can still be written when
 * storage is full. A restart is imitated by loading the stores afresh over a map that stands in
 * for the browser's storage and lives as long as the test module.
 */
import { expect, test, vi } from 'vitest';
import type { UserProfile } from './user-profile';

const stored = new Map<string, string>();
const localStorage = {
  getItem: (key: string) => stored.get(key) ?? null,
  setItem: (key: string, value: string) => stored.set(key, value),
};
vi.stubGlobal('window', { localStorage });
vi.stubGlobal('localStorage', localStorage);

/** What is typed in a new start of the application, once this user has signed in. */
async function draftOf(userId: string, next = 'It crashed while'): Promise<string | undefined> {
  // Without this the imports below would return the stores already in memory, and a draft could
  // pass the test without having been stored.
  vi.resetModules();
  const { useAuthStore } = await import('./auth-store');
  const { setDraft, useDrafts } = await import('./drafts');
  useAuthStore.getState().login({ id: userId } as UserProfile);
  const draft = useDrafts.getState().texts.ticket;
  setDraft('ticket', next);
  return draft;
}

test('what was typed is there after a restart, for its user and nobody else', async () => {
  expect(await draftOf('kim')).toBeUndefined();
  expect(await draftOf('kim')).toBe('It crashed while');
  expect(await draftOf('sam', 'Hello')).toBeUndefined();
  expect(await draftOf('kim')).toBe('It crashed while');
  expect(await draftOf('sam')).toBe('Hello');
});

test('the user can write on when nothing more can be stored', async () => {
  vi.spyOn(console, 'warn').mockReturnValue();
  // Makes setItem throw as a browser does at its quota. The draft must then be found in memory.
  vi.spyOn(stored, 'set').mockImplementation(() => {
    throw new DOMException('The quota is exceeded.', 'QuotaExceededError');
  });
  expect(await draftOf('ada')).toBeUndefined();
  const { useDrafts } = await import('./drafts');
  expect(useDrafts.getState().texts).toEqual({ ticket: 'It crashed while' });
});
