import { useState } from 'react';

const KEY = 'viewedCuratedPlaylists';
const MOST = 1000;

/** The curated playlists that the user has opened. All others are marked as new. */
export function useViewedPlaylists() {
  const [viewed, setViewed] = useState(readViewed);
  return {
    viewed,
    markViewed: (id: string) => {
      if (!viewed.includes(id)) setViewed(addViewed(id, viewed));
    },
  };
}

export function readViewed(): string[] {
  let stored: string | null;
  try {
    stored = localStorage.getItem(KEY);
  } catch (error) {
    console.warn('The viewed playlists cannot be read:', error);
    return [];
  }
  try {
    const ids: unknown = JSON.parse(stored ?? '[]');
    return Array.isArray(ids) ? ids.filter((id) => id && typeof id === 'string') : [];
  } catch {
    console.warn('Invalid JSON in viewed playlists storage, resetting');
    localStorage.removeItem(KEY);
    return [];
  }
}

/** Answers the list with that one at its end. Another window may have added to it meanwhile. */
export function addViewed(id: string, known: string[] = []): string[] {
  try {
    const viewed = [...readViewed().filter((other) => other !== id), id].slice(-MOST);
    localStorage.setItem(KEY, JSON.stringify(viewed));
    return viewed;
  } catch (error) {
    console.error('Failed to save viewed playlists:', error);
    return [...known, id];
  }
}
