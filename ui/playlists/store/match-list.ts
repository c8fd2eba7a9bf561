import type { FoundTrack } from '../../../common/library';
import { artistNames, type TrackMatch, type TrackMatchData, type UniversalPlaylistTrack } from '../playlist';

/** Which files are wanted, by their ids in the library. */
export type Selection = ReadonlyMap<number, boolean>;

/** All versions of the song do, but no file that is gone and no other song. */
export const startsSelected = ({ isMissing, isDoubtful }: FoundTrack): boolean => !isMissing && !isDoubtful;

/** What a search of the library leads to. */
export const listMatches = (found: TrackMatch[]): TrackMatchData => ({ ...toMatchData(found), isSearched: true });

export const selectionIn = (matches: readonly TrackMatch[] = []): Selection =>
  new Map(matches.map(({ id, isSelected }) => [id, isSelected]));

/** Nothing when the list has the file. */
export function addMatch(
  data: TrackMatchData | undefined,
  file: FoundTrack,
  isSelected: boolean,
): TrackMatchData | undefined {
  if (data?.matches.some(({ id }) => id === file.id)) return undefined;
  const { matches = [], isSearched = false } = data ?? {};
  return { ...toMatchData([...matches, { ...file, isSelected }]), isSearched };
}

/** The very same list when nothing changes. */
export function changeMatches(data: TrackMatchData, change: (match: TrackMatch) => TrackMatch): TrackMatchData {
  const matches = data.matches.map(change);
  const isSame = matches.every((match, index) => match === data.matches[index]);
  return isSame ? data : { ...data, ...toMatchData(matches) };
}

export function select(data: TrackMatchData, isWanted: (match: TrackMatch) => boolean): TrackMatchData {
  return changeMatches(data, (match) =>
    match.isSelected === isWanted(match) ? match : { ...match, isSelected: !match.isSelected },
  );
}

export function withoutFiles(data: TrackMatchData, fileIds: readonly number[]): TrackMatchData {
  const matches = data.matches.filter(({ id }) => !fileIds.includes(id));
  return matches.length === data.matches.length ? data : { ...data, ...toMatchData(matches) };
}

const toMatchData = (matches: TrackMatch[]) => ({
  matches,
  areAllSelected: matches.every(({ isSelected }) => isSelected),
});

/**
 * Whether a song that was searched for is not in the library. Files that are gone do not count, nor do other songs of a
 * like name. A title alone can fit the right song, though it fits others too.
 */
export function isUnmatched(track: UniversalPlaylistTrack): boolean {
  const { matches, isSearched } = track.matchData ?? {};
  if (!matches || !isSearched) return false;
  const isRight = (file: TrackMatch) => file.isSelected || !file.isDoubtful || artistNames(track).length === 0;
  return !matches.some((file) => !file.isMissing && isRight(file));
}
