/*
 * Turns a curated playlist from the cloud into the common playlist form, plus two maps with
 * details that are looked up by track id. The tracks get their final ids first, and both maps are
 * then built from those, so that a song listed twice keeps separate details.
 */
import { normalizeKeyToCamelot } from '../../../common/camelot';
import { songId } from '../links/track-links-key';
import { splitArtists, type UniversalPlaylist, type UniversalPlaylistTrack } from '../playlist';
import { withOwnIds } from '../store/track-list';
import type { PlaylistTrackMetadata, TrackMetadata } from '../to-wishlist/wishlist-entries';
import type { CuratedPlaylist, CuratedPlaylistTrack } from './curated-playlist';

interface OpenedPlaylist {
  playlist: UniversalPlaylist;
  trackMetadata: PlaylistTrackMetadata;
  /** By the id of the track. Some have none. */
  genres: ReadonlyMap<string, string>;
}

/** A curated playlist as all screens show playlists, with what only these say of their songs. */
export function curatedPlaylistToUniversal({ id, title, coverImageUrl, tracksData }: CuratedPlaylist): OpenedPlaylist {
  const entries = tracksData ?? [];
  // Entries of the same song share a `songId`; this makes their ids differ, as in "x" and "x:2".
  const tracks = withOwnIds(entries.map(toTrack));
  const bySong = <Value>(read: (entry: CuratedPlaylistTrack) => Value | undefined) =>
    new Map(
      tracks.flatMap((track, index): [string, Value][] => {
        // Tracks and entries are matched by position, so `withOwnIds` has to keep order and
        // length. Empty values get no entry in the map.
        const value = entries[index] && read(entries[index]);
        return value ? [[track.id, value]] : [];
      }),
    );
  return {
    playlist: { id: `curated-${id}`, name: title, thumbnail: coverImageUrl ?? undefined, tracks },
    trackMetadata: bySong(toMetadata),
    genres: bySong(({ genre, genres }) => genre || genres?.[0]),
  };
}

function toTrack(entry: CuratedPlaylistTrack, index: number): UniversalPlaylistTrack {
  // A `bpm` of 0 counts as unknown and becomes null, whereas 0 is kept for energy, danceability
  // and valence. A date of "2019-05-01" gives the year 2019; a missing one gives NaN, and so null.
  return {
    id: songId(entry.artist, entry.title),
    name: entry.title,
    artists: splitArtists(entry.artist).map((name, place) => ({ id: `artist-${index}-${place}`, name })),
    popularity: entry.popularity ?? undefined,
    bpm: entry.bpm || null,
    key: normalizeKeyToCamelot(entry.key),
    energy: entry.energy ?? null,
    danceability: entry.danceability ?? null,
    valence: entry.valence ?? null,
    genres: entry.genres ?? (entry.genre ? [entry.genre] : undefined),
    releaseYear: Number(entry.releaseDate?.slice(0, 4)) || null,
    audioFeatures: entry.audioFeatures ?? undefined,
    sources: entry.sources ?? undefined,
  };
}

function toMetadata({ genre, label, trackLengthSec, previewUrl, djcityRid }: CuratedPlaylistTrack): TrackMetadata {
  return {
    genre: genre ?? undefined,
    label: label ?? undefined,
    trackLengthSec: trackLengthSec ?? undefined,
    previewUrl: previewUrl ?? undefined,
    djcityRid: djcityRid ?? undefined,
  };
}
