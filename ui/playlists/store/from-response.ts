/*
 * Turns a cloud response into the playlist shape that the window works with, resolving artist ids
 * to artist records and filling gaps with null, undefined or an empty value.
 */
import { pitchClassToCamelot } from '../../../common/camelot';
import type { AudioFeatures, ResourceResponse } from '../cloud-records';
import type { UniversalPlaylist, UniversalPlaylistTrack } from '../playlist';

export function toPlaylist(response: ResourceResponse): UniversalPlaylist {
  const { id, name, images } = response.data;
  return { id, name, thumbnail: images?.[0]?.url ?? '', tracks: toTracks(response) };
}

export function toTracks({ tracks, artists }: ResourceResponse): UniversalPlaylistTrack[] {
  // Without `artists` the map is empty. An id that it lacks becomes an empty array below, which
  // `flatMap` drops, so no gaps arise.
  const known = new Map(artists?.map((artist) => [artist.id, artist]));
  return tracks.map(({ id, name, popularity, artist_ids, audio_features, enrichment, links }) => ({
    id,
    name,
    popularity: popularity ?? undefined,
    artists: artist_ids?.flatMap((artistId) => known.get(artistId) ?? []) ?? [],
    bpm: audio_features?.bpm ?? null,
    key: keyOf(audio_features) ?? null,
    energy: audio_features?.energy ?? null,
    danceability: audio_features?.danceability ?? null,
    valence: audio_features?.valence ?? null,
    genres: enrichment?.genres ?? undefined,
    sources: enrichment?.sources ?? undefined,
    releaseYear: enrichment?.release_year ?? null,
    audioFeatures: audio_features ?? undefined,
    links: links ?? undefined,
  }));
}

function keyOf(features: AudioFeatures | null | undefined): string | undefined {
  const { musical_key: pitchClass, mode } = features ?? {};
  // Tests the type and not the truth, since 0 is a valid pitch class and a valid mode: 9 in mode 0
  // gives '8A'.
  return typeof pitchClass === 'number' && typeof mode === 'number' ? pitchClassToCamelot(pitchClass, mode) : undefined;
}
