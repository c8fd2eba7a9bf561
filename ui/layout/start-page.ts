import { APP_VERSION } from '../config/build-settings';

const DISCOVER_VERSION = APP_VERSION;

const SEEN_VERSION_KEY = 'discover-seen-version';

/** The Discover page was opened since this version came. A storage that cannot be read remembers nothing. */
export function isDiscoverSeen(): boolean {
  try {
    return localStorage.getItem(SEEN_VERSION_KEY) === DISCOVER_VERSION;
  } catch {
    return false;
  }
}

interface SeenSoFar {
  djPoolOnboardingSeen: boolean;
  discoverSeen: boolean;
}

/** Where the bare address leads: to what the user has not seen yet, else home. Pages without a screen are passed over. */
export function startPage(
  { djPoolOnboardingSeen, discoverSeen }: SeenSoFar,
  hasScreen: (path: string) => boolean,
): string {
  const targets = [
    ...(djPoolOnboardingSeen ? [] : ['/dj-pools?onboarding=1']),
    ...(discoverSeen ? [] : ['/discover']),
    '/home',
  ];
  return targets.find(hasScreen) ?? '/music/my-music';
}
