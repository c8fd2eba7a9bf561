import { create } from 'zustand';
import { persist } from 'zustand/middleware';

/** A set out of which the user has taken tracks. */
interface ShortenedSet {
  /** All that the service had in it. */
  trackIds: readonly string[];
  removedIds: readonly string[];
}

/** By the set's id. It outlasts the playlist, which is gone as soon as another one opens. */
export const useShortenedSets = create<Record<string, ShortenedSet | undefined>>()(
  persist(() => ({}), { name: 'ai-shortened-sets', version: 1 }),
);
