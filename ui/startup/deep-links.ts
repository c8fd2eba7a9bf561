import { onMainEvent } from '../kit/main-events';

/** The page that a `harbenlow://` link names, or undefined when there is none. */
export function deepLinkTarget(link: unknown): string | undefined {
  if (typeof link !== 'object' || link === null || !('path' in link) || typeof link.path !== 'string') {
    console.warn('[DEEP LINK] Invalid data structure:', link);
    return undefined;
  }
  const { path } = link;
  if (!path.startsWith('playlist/')) {
    console.warn('[DEEP LINK] Unknown path:', path);
    return undefined;
  }
  const [, userSlug, playlistSlug] = path.split('/').filter(Boolean);
  if (!userSlug || !playlistSlug) {
    console.warn('[DEEP LINK] Malformed playlist deep link, expected playlist/{userSlug}/{playlistSlug}:', path);
    return undefined;
  }
  try {
    const slugs = [userSlug, playlistSlug].map((slug) => encodeURIComponent(decodeURIComponent(slug)));
    return `/shared-playlist/${slugs.join('/')}`;
  } catch {
    console.warn('[DEEP LINK] Could not decode playlist slugs:', path);
    return undefined;
  }
}

/**
 * Opens the page of each link that the main process passes on. It does so as soon as a user is signed in, when the
 * user's first page may still be loading: whoever listens has to be there before any page.
 */
export function followDeepLinks(open: (path: string) => void): () => void {
  return onMainEvent('deep-link:received', (link) => {
    console.log('[DEEP LINK] Received in renderer:', link);
    const target = deepLinkTarget(link);
    if (target) open(target);
  });
}
