import { creditOf, type UniversalPlaylist, type UniversalPlaylistTrack } from '../playlist';
import { findTrack } from './track-list';

/** What a source has handed over of a playlist, before the user changed anything. */
export interface Handover extends Omit<UniversalPlaylist, 'tracks'> {
  trackIds: readonly string[];
}

export const toHandover = ({ tracks, ...fields }: UniversalPlaylist): Handover => ({
  ...fields,
  trackIds: tracks.map(({ id }) => id),
});

/**
 * Takes in what a source now says of the playlist. Nothing that the user did since it last did is lost: what they removed
 * stays away, and files, order and name stay as they made them.
 */
export function takeInNewer(shown: UniversalPlaylist, before: Handover, newer: UniversalPlaylist): UniversalPlaylist {
  const { name, description, thumbnail, tracks } = newer;
  const hadBefore = new Set(before.trackIds);
  const wanted = tracks.filter(({ id }) => !hadBefore.has(id) || findTrack(shown.tracks, id));
  const updated = wanted.map((track) => withState(track, findTrack(shown.tracks, track.id)));
  return {
    ...shown,
    ...(shown.name === before.name && { name }),
    ...(shown.description === before.description && { description }),
    ...(shown.thumbnail === before.thumbnail && { thumbnail }),
    tracks: isReordered(shown, before) ? inOrderOf(shown.tracks, updated) : updated,
  };
}

/** Songs of a further page: those that the source has not handed over yet. */
export function newTracks(before: Handover, page: readonly UniversalPlaylistTrack[]): UniversalPlaylistTrack[] {
  const known = new Set(before.trackIds);
  return page.filter(({ id }) => !known.has(id) && known.add(id));
}

function withState(track: UniversalPlaylistTrack, shown?: UniversalPlaylistTrack): UniversalPlaylistTrack {
  if (!shown) return track;
  const { links, expansionTab, matchData, downloadData } = shown;
  const isSameSong = track.name === shown.name && creditOf(track) === creditOf(shown);
  return { ...track, links: track.links ?? links, expansionTab, ...(isSameSong && { matchData, downloadData }) };
}

/** The user has put the songs into an order of their own. */
export function isReordered({ tracks }: UniversalPlaylist, { trackIds }: Handover): boolean {
  const remaining = trackIds.filter((id) => findTrack(tracks, id));
  return tracks.some(({ id }, place) => id !== remaining[place]);
}

/** New songs stand at the end. */
function inOrderOf(order: readonly UniversalPlaylistTrack[], tracks: UniversalPlaylistTrack[]) {
  const known = order.flatMap(({ id }) => findTrack(tracks, id) ?? []);
  return [...known, ...tracks.filter(({ id }) => !findTrack(order, id))];
}
