import type { ClusterFilterMetadata } from '../../../common/duplicates';

/** A genre as files have it, and the clusters that hold such a file. */
export interface TaggedClusters {
  genre: string;
  clusterIds: number[];
}

/**
 * The clusters of each single genre, by name. Files often have several genres in one text, and a genre is also part of
 * others: who looks for "House" means "Deep House" too.
 */
export function countGenres(tagged: TaggedClusters[]): ClusterFilterMetadata['genres'] {
  const texts = tagged.map(({ genre, clusterIds }) => ({ text: genre.toLowerCase(), clusterIds }));
  const names = new Set(tagged.flatMap(({ genre }) => genre.split(/[|,]/)).map((name) => name.trim()));
  names.delete('');
  return [...names]
    .sort((one, other) => one.localeCompare(other))
    .map((genre) => {
      const name = genre.toLowerCase();
      const clusterIds = texts.filter(({ text }) => text.includes(name)).flatMap((entry) => entry.clusterIds);
      return { genre, count: new Set(clusterIds).size };
    });
}
