/*
 * Runs overlayMode over a table whose rows hold the start-up facts, the auth facts and the
 * expected mode.
 */
import { expect, test } from 'vitest';
import type { UserProfile } from '../accounts/user-profile';
import { overlayMode } from './overlay-mode';

/**
 * A signed-in password user with a checked address, unless the given fields say otherwise. The
 * cast lets these few fields pass for a whole profile.
 */
const user = (fields: Partial<UserProfile> = {}) =>
  ({ id: 'ana', providers: ['password'], emailVerified: true, ...fields }) as UserProfile;
const starting = { isStartupComplete: false, currentPhase: 'checking-updates', scanOverlayVisible: false } as const;
const started = { ...starting, isStartupComplete: true } as const;

test.each([
  ['nobody knows yet who is signed in', starting, { isWaitingForAuth: true, user: null }, 'loading'],
  ['nobody is signed in', starting, { user: null }, 'hidden'],
  ['the e-mail address waits for its check', starting, { user: user({ emailVerified: false }) }, 'hidden'],
  [
    'another service vouches for the address',
    starting,
    { user: user({ emailVerified: false, providers: ['password', 'google.com'] }) },
    'startup-scan',
  ],
  ['no report has come yet', starting, { user: user() }, 'startup-scan'],
  ['the library has no folder', { ...starting, currentPhase: 'setup-folders' }, { user: user() }, 'setup'],
  ['start-up is over', started, { user: user() }, 'hidden'],
  ['new folders are scanned', { ...started, scanOverlayVisible: true }, { user: user() }, 'post-add-scan'],
] as const)('when %s', (_case, startup, auth, mode) => {
  // The row's auth facts are spread after the default, so the first row can turn isWaitingForAuth
  // on and the others may leave it out.
  expect(overlayMode(startup, { isWaitingForAuth: false, ...auth })).toBe(mode);
});
