/*
 * Chooses what the overlay shows from the start-up and sign-in state; the order of the checks
 * decides, with sign-in first.
 */
import { needsEmailVerification, type UserProfile } from '../accounts/user-profile';
import type { StartupState } from './startup-store';

export type StartupOverlayMode = 'loading' | 'hidden' | 'setup' | 'startup-scan' | 'post-add-scan';

type StartupFacts = Pick<StartupState, 'isStartupComplete' | 'currentPhase' | 'scanOverlayVisible'>;

interface AuthFacts {
  /** It is not known yet who is signed in, and still worth waiting for. */
  isWaitingForAuth: boolean;
  user: UserProfile | null;
}

export function overlayMode(
  { isStartupComplete, currentPhase, scanOverlayVisible }: StartupFacts,
  { isWaitingForAuth, user }: AuthFacts,
): StartupOverlayMode {
  if (isWaitingForAuth) return 'loading';
  // The overlay gives way here even in the middle of start-up.
  if (!user || needsEmailVerification(user)) return 'hidden';
  // Once start-up is over, currentPhase no longer counts: only a scan of new folders brings the
  // overlay back.
  if (isStartupComplete) return scanOverlayVisible ? 'post-add-scan' : 'hidden';
  return currentPhase === 'setup-folders' ? 'setup' : 'startup-scan';
}
