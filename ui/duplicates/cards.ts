import { withAudioMatches } from '../../common/audio-matches';
import type { ClusterTrack, DuplicateClusterView, ResolveRequest } from '../../common/duplicates';

/** What one card shows: a cluster, several of them together, or one version out of a cluster. */
export type DuplicateCard = Pick<
  DuplicateClusterView,
  'id' | 'tracks' | 'groupIds' | 'groups' | 'maxFingerprintScore'
> & {
  /** Both are missing on a card of several clusters. */
  audioMatchCount?: number;
  metadataOnlyCount?: number;
};

/** Words in brackets that make another version of the same song. */
const VERSION_TAGS = [
  '(?:clean|dirty|explicit)(?:\\d*mix)?',
  '[^()]*(?:remix|edit)[^()]*',
  '\\d*mix|house\\d*mix|(?:club|vocal|radio|original)\\s*mix',
  'extended(?:\\s*mix)?',
  'single|instrumental|acapella|dub|(?:album|acoustic|vocal|radio|original)\\s*version',
  'intro|outro|intro\\s*(?:clean|dirty)|intro\\s*outro[^()]*',
];
const VERSION_TAG = new RegExp(`\\s*\\((?:${VERSION_TAGS.join('|')})\\)\\s*`, 'gi');

/** The loaded clusters as cards: all versions of a song together, or each of them for itself. */
export function buildCards(clusters: DuplicateClusterView[], areVersionsTogether: boolean): DuplicateCard[] {
  if (!areVersionsTogether) return clusters.flatMap(splitVersions);
  return [...groupBy(clusters, songOf).values()].map(combine);
}

/** In the order in which the groups first occur. */
function groupBy<Item>(items: Item[], keyOf: (item: Item) => string): Map<string, Item[]> {
  const groups = new Map<string, Item[]>();
  for (const item of items) {
    const key = keyOf(item);
    const group = groups.get(key);
    if (group) group.push(item);
    else groups.set(key, [item]);
  }
  return groups;
}

function songOf({ tracks: [first] }: DuplicateClusterView): string {
  const { artist = '', title = '' } = first?.metadata ?? {};
  const song = title.replace(VERSION_TAG, ' ').replace(/\s+/g, ' ').trim();
  return `${artist}|||${song}`.toLowerCase();
}

function combine(clusters: DuplicateClusterView[]): DuplicateCard {
  const [first, ...others] = clusters as [DuplicateClusterView, ...DuplicateClusterView[]];
  if (others.length === 0) return first;
  const scores = clusters.flatMap(({ maxFingerprintScore }) => maxFingerprintScore ?? []);
  return {
    id: first.id,
    tracks: clusters.flatMap(({ tracks }) => tracks),
    groupIds: clusters.flatMap(({ groupIds }) => groupIds),
    groups: clusters.flatMap(({ groups }) => groups),
    ...(scores.length > 0 && { maxFingerprintScore: Math.max(...scores) }),
  };
}

/** A version that only one file has is no duplicate. */
function splitVersions(cluster: DuplicateClusterView): DuplicateCard[] {
  const versions = groupBy(cluster.tracks, versionOf);
  if (versions.size === 1) return [cluster];
  return [...versions].flatMap(([version, tracks]) =>
    tracks.length > 1 ? withAudioMatches({ ...cluster, id: `${cluster.id}-${version}`, tracks }) : [],
  );
}

function versionOf({ metadata: { title = '' } }: ClusterTrack): string {
  const [, unique] = /\b(instrumental|acapella|dub)\b/i.exec(title) ?? [];
  const [, censored] = /\([^)]*?\b(clean|dirty|explicit|xxx)/i.exec(title) ?? [];
  return (unique ?? censored ?? 'none').toLowerCase();
}

/** The files in the order in which the card lists them: what can be reached comes first. */
export function listFiles({ tracks }: Pick<DuplicateCard, 'tracks'>): ClusterTrack[] {
  const files = [...new Map(tracks.map((track) => [track.path, track])).values()];
  const isOffline = ({ metadata }: ClusterTrack) => metadata.isVolumeOffline ?? false;
  return [...files.filter((file) => !isOffline(file)), ...files.filter(isOffline)];
}

interface Removal {
  file: ClusterTrack;
  request: ResolveRequest;
}

/**
 * What goes when a file of a card is kept, by its path: the files of the card that were found to be like it. Others stay,
 * whatever the card has them for, and so does each file that it does not show.
 */
export function findRemovals({ tracks, groups }: DuplicateCard): Map<string, Removal[]> {
  const files = new Map(tracks.map((file) => [file.path, file]));
  const removals = new Map<string, Removal[]>(tracks.map(({ path }) => [path, []]));
  for (const { id: groupId, track1Path, track2Path } of groups) {
    const [first, second] = [files.get(track1Path), files.get(track2Path)];
    if (!first || !second) continue;
    removals.get(track1Path)?.push({ file: second, request: { groupId, action: 'keep_first' } });
    removals.get(track2Path)?.push({ file: first, request: { groupId, action: 'keep_second' } });
  }
  return removals;
}

/** How many cards have a genre. */
export function countGenres(cards: DuplicateCard[]): Map<string, number> {
  const counts = new Map<string, number>();
  for (const { tracks } of cards) {
    const genres = tracks.flatMap(({ metadata: { genre = [] } }) => genre.flatMap((entry) => entry.split(/[|,]/)));
    for (const genre of new Set(genres.map((name) => name.trim())))
      if (genre) counts.set(genre, (counts.get(genre) ?? 0) + 1);
  }
  return counts;
}
