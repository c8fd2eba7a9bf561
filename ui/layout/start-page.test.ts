/*
 * Checks where startPage leads for different seen flags, and what remains when few or no targets
 * have a screen.
 */
import { expect, test } from 'vitest';
import { startPage } from './start-page';

const everything = () => true;
/**
 * Passes one path alone; with '/settings' no target matches, which leaves the fallback.
 */
const only = (path: string) => (target: string) => target === path;

test.each([
  [{ djPoolOnboardingSeen: false, discoverSeen: true }, everything, '/dj-pools?onboarding=1'],
  [{ djPoolOnboardingSeen: true, discoverSeen: false }, everything, '/discover'],
  [{ djPoolOnboardingSeen: true, discoverSeen: true }, everything, '/home'],
  [{ djPoolOnboardingSeen: false, discoverSeen: false }, only('/home'), '/home'],
  [{ djPoolOnboardingSeen: false, discoverSeen: false }, only('/settings'), '/music/my-music'],
])('%o', (seen, hasScreen, target) => {
  expect(startPage(seen, hasScreen)).toBe(target);
});
