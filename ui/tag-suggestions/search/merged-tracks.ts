/** A track as the cloud is asked about it. */
export interface SearchedTrack {
  /** All artists in one text. */
  artist: string;
  title: string;
  fingerprint?: string;
  duration?: number;
}

interface MergedTracks {
  uniqueTracks: SearchedTrack[];
  /** For each unique track, the places of all tracks that it stands for. */
  uniqueIndexToOriginalIndices: number[][];
  /** Tracks without an artist or a title, which nobody can look up. */
  skippedCount: number;
}

/** The same song is asked about once, however often it stands in the list. */
export function dedupeTracksForSearch(tracks: readonly SearchedTrack[]): MergedTracks {
  const merged: MergedTracks = { uniqueTracks: [], uniqueIndexToOriginalIndices: [], skippedCount: 0 };
  const known = new Map<string, number[]>();
  for (const [place, track] of tracks.entries()) {
    const [artist, title] = [track.artist.trim(), track.title.trim()];
    if (!artist || !title) {
      merged.skippedCount += 1;
      continue;
    }
    const key = buildSearchCacheKey(artist, title, track.fingerprint);
    const places = known.get(key) ?? [];
    if (places.length === 0) {
      known.set(key, places);
      merged.uniqueTracks.push(track);
      merged.uniqueIndexToOriginalIndices.push(places);
    }
    places.push(place);
  }
  return merged;
}

/** The whole fingerprint: many songs begin with the same jingle or the same silence. */
function buildSearchCacheKey(artist: string, title: string, fingerprint: string | undefined): string {
  return fingerprint ? `fp:${fingerprint}` : `text:${artist.toLowerCase()}|${title.toLowerCase()}`;
}
