import type { FoundTrack } from '../../../common/library';
import { askMain } from '../../kit/ask-main';
import { creditOf, type TrackMatch, type UniversalPlaylistTrack } from '../playlist';
import { type Selection, selectionIn, startsSelected } from '../store/match-list';
import { findMoved, isMoved } from './moved-files';

const NO_CHOICES: Selection = new Map();

/** The user's choices of files, by song. */
export type RememberedChoices = ReadonlyMap<string, Selection>;

/** Rejects when they cannot be read: without them, everything that the user refused would be selected. */
export async function readChoices(trackIds: string[]): Promise<RememberedChoices> {
  const bySong = new Map<string, Map<number, boolean>>();
  for (const choice of await askMain('playlist-association:getBulk', { playlistTrackIds: trackIds })) {
    const ofSong = bySong.get(choice.playlistTrackId) ?? new Map();
    bySong.set(choice.playlistTrackId, ofSong.set(choice.localTrackId, choice.isSelected));
  }
  return bySong;
}

export interface SongAnswer {
  found: FoundTrack[];
  /** Files that the user chose before and that the library has no more. */
  gone: ReadonlySet<number>;
  remembered: Selection;
}

/** Looks for a song in the library. Files that the user took for it count, also those that no search would find. */
export async function searchSong(
  track: UniversalPlaylistTrack,
  remembered: Selection = NO_CHOICES,
): Promise<SongAnswer> {
  const found = await askMain('track:match', { artist: creditOf(track) || undefined, title: track.name });
  const foundIds = new Set(found.map(({ id }) => id));
  const taken = new Map([...remembered, ...heldIn(track)]);
  const lacking = [...taken].flatMap(([id, isSelected]) => (isSelected && !foundIds.has(id) ? id : []));
  const picked = (await Promise.all(lacking.map((id) => askMain('track:getById', id)))).filter((file) => file !== null);
  const pickedIds = new Set(picked.map(({ id }) => id));
  const moved = (await findMoved(picked)).filter(({ id }) => !foundIds.has(id) && !pickedIds.has(id));
  return {
    found: [...found, ...picked, ...moved],
    gone: new Set(lacking.filter((id) => !pickedIds.has(id))),
    remembered,
  };
}

/** What the list of a song becomes. The user may have changed it while the search ran. */
export function toMatches(track: UniversalPlaylistTrack, { found, gone, remembered }: SongAnswer): TrackMatch[] {
  const known = new Set([...gone, ...found.map(({ id }) => id)]);
  const { matches = [] } = track.matchData ?? {};
  const added = matches.filter(({ id, isSelected }) => isSelected && !known.has(id));
  const held = heldIn(track);
  // A file that was moved comes as another one, and the old one stays gone. Who ticks such a one means it.
  const tickedGone = new Set(matches.flatMap(({ id, isMissing, isSelected }) => (isMissing && isSelected ? id : [])));
  const choiceOf = ({ id }: FoundTrack) => held.get(id) ?? remembered.get(id);
  const isWanted = (file: FoundTrack) => {
    if (file.isMissing) return tickedGone.has(file.id);
    const before = found.find((other) => isMoved(other, file));
    return choiceOf(file) ?? (before && choiceOf(before)) ?? startsSelected(file);
  };
  return [...found, ...added].map((file) => ({ ...file, isSelected: isWanted(file) }));
}

/** What is selected in the song's list. A file that was gone has not been refused: it may be back. */
const heldIn = ({ matchData }: UniversalPlaylistTrack): Selection =>
  selectionIn(matchData?.matches.filter(({ isSelected, isMissing }) => isSelected || !isMissing));
