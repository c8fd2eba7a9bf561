import type { UniversalPlaylistTrack } from '../playlist';

type Tracks = readonly UniversalPlaylistTrack[];

const knownPlaces = new WeakMap<Tracks, ReadonlyMap<string, number>>();

/** Where each track stands in its list. Long lists are asked for single tracks all the time. */
function placesIn(tracks: Tracks): ReadonlyMap<string, number> {
  const known = knownPlaces.get(tracks);
  if (known) return known;
  const places = new Map(tracks.map(({ id }, place) => [id, place]));
  knownPlaces.set(tracks, places);
  return places;
}

export function findTrack(tracks: Tracks | undefined, id: string): UniversalPlaylistTrack | undefined {
  const place = tracks && placesIn(tracks).get(id);
  return place === undefined ? undefined : tracks?.[place];
}

/** The list with other records of some of its tracks, in their places; the very same list when nothing changes. */
export function replaceTracks(
  tracks: UniversalPlaylistTrack[],
  ids: Iterable<string>,
  change: (track: UniversalPlaylistTrack) => UniversalPlaylistTrack,
): UniversalPlaylistTrack[] {
  const places = placesIn(tracks);
  let changed: UniversalPlaylistTrack[] | undefined;
  for (const id of ids) {
    const place = places.get(id);
    const track = place === undefined ? undefined : tracks[place];
    if (place === undefined || !track) continue;
    const newTrack = change(track);
    if (newTrack === track) continue;
    changed ??= [...tracks];
    changed[place] = newTrack;
  }
  if (changed) knownPlaces.set(changed, places);
  return changed ?? tracks;
}

/** Tells songs apart that a source lists twice under one id: the second gets ":2". */
export function withOwnIds<Item extends { id: string }>(items: readonly Item[]): Item[] {
  const counts = new Map<string, number>();
  return items.map((item) => {
    const count = (counts.get(item.id) ?? 0) + 1;
    counts.set(item.id, count);
    return count === 1 ? item : { ...item, id: `${item.id}:${count}` };
  });
}
