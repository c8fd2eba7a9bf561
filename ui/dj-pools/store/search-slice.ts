import type { Slice } from './dj-pool-store';

export interface SearchSlice {
  /** By pool, how many searches run on it. */
  runningSearches: Record<string, number>;

  /** Tells of a search for as long as it runs. */
  duringSearch<Answer>(slug: string, search: Promise<Answer>): Promise<Answer>;
}

export const createSearchSlice: Slice<SearchSlice> = (set) => {
  const count = (slug: string, more: 1 | -1) =>
    set(({ runningSearches: running }) => ({ runningSearches: { ...running, [slug]: (running[slug] ?? 0) + more } }));

  return {
    runningSearches: {},
    duringSearch: async (slug, search) => {
      count(slug, 1);
      try {
        return await search;
      } finally {
        count(slug, -1);
      }
    },
  };
};
