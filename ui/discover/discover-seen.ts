/*
 * Remembers in the browser for which version the Discover page was opened and which new tools were
 * looked at. The hook also holds the ids as React state, so marking one updates the page, whereas
 * the version is only stored and causes no render.
 */
import { useState } from 'react';
import { keepInBrowser, keptList, keptText } from '../config/browser-storage';
import { APP_VERSION } from '../config/build-settings';
import { NEW_FEATURE_IDS } from './feature-catalog';

export const DISCOVER_VERSION = APP_VERSION;

const VERSION_KEY = 'discover-seen-version';
const FEATURES_KEY = 'discover-seen-features';

/** The Discover page was opened since this version came. */
export const isDiscoverSeen = (): boolean => keptText(VERSION_KEY) === DISCOVER_VERSION;

const readSeenFeatures = () => new Set(keptList<string>(FEATURES_KEY));

/** What of the new tools the user has looked at. */
export function useDiscoverSeen() {
  const [seenFeatures, setSeenFeatures] = useState(readSeenFeatures);
  const unseenFeatures = NEW_FEATURE_IDS.filter((id) => !seenFeatures.has(id));
  return {
    unseenFeatures,
    markDiscoverSeen: () => keepInBrowser(VERSION_KEY, DISCOVER_VERSION),
    markFeatureSeen(id: string) {
      if (seenFeatures.has(id)) return;
      // A copy, since React takes the same Set for no change and would not render again.
      const seen = new Set(seenFeatures).add(id);
      setSeenFeatures(seen);
      keepInBrowser(FEATURES_KEY, JSON.stringify([...seen]));
    },
  };
}
