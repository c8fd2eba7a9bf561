import { useState } from 'react';
import { APP_VERSION } from '../config/build-settings';
import { NEW_FEATURE_IDS } from './feature-catalog';

export const DISCOVER_VERSION = APP_VERSION;

const VERSION_KEY = 'discover-seen-version';
const FEATURES_KEY = 'discover-seen-features';

/** The Discover page was opened since this version came. */
export const isDiscoverSeen = (): boolean => read(VERSION_KEY) === DISCOVER_VERSION;

/** What of the new tools the user has looked at. */
export function useDiscoverSeen() {
  const [seenFeatures, setSeenFeatures] = useState(readSeenFeatures);
  const unseenFeatures = NEW_FEATURE_IDS.filter((id) => !seenFeatures.has(id));
  return {
    unseenFeatures,
    markDiscoverSeen: () => write(VERSION_KEY, DISCOVER_VERSION),
    markFeatureSeen(id: string) {
      if (seenFeatures.has(id)) return;
      const seen = new Set(seenFeatures).add(id);
      setSeenFeatures(seen);
      write(FEATURES_KEY, JSON.stringify([...seen]));
    },
  };
}

function readSeenFeatures(): Set<string> {
  try {
    const ids = JSON.parse(read(FEATURES_KEY) ?? '[]');
    return new Set(Array.isArray(ids) ? ids : []);
  } catch {
    // At worst, the mark of a new tool is seen once more.
    return new Set();
  }
}

/** A storage that cannot be read remembers nothing. */
function read(key: string): string | null {
  try {
    return localStorage.getItem(key);
  } catch {
    return null;
  }
}

function write(key: string, value: string): void {
  try {
    localStorage.setItem(key, value);
  } catch (error) {
    console.warn('[Discover] Not remembered:', error);
  }
}
