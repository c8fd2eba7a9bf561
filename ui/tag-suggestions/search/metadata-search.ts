import { z } from 'zod';
import { askCloud } from '../../services/api';
import { dedupeTracksForSearch, type SearchedTrack } from './merged-tracks';
import { type SearchedEntry, searchedEntry } from './searched-entry';

/** A track of the library to search for. */
export interface SuggestionSearchInput {
  trackId: number;
  title: string;
  artist: string[];
  album?: string;
  year?: number;
  genre?: string[];
  rating?: number;
  fingerprint?: string;
  /** Seconds. */
  duration?: number;
}

export interface MetadataSearchRequest {
  tracks: SearchedTrack[];
  /** The sources that the cloud asks, the best first. */
  services: string[];
}

interface MetadataSearchResponse {
  /** Without tracks that have no title or no artist. */
  totalSearched: number;
  /** In the order of the request. A track that was not looked up has no entry. */
  tracks: (SearchedEntry | undefined)[];
}

/** The cloud asks its sources one by one. Whoever takes longer has lost the request. */
const TIMEOUT_MS = 120_000;

const searchAnswer = z.object({ tracks: z.array(searchedEntry).optional() });

export function buildSearchRequest(inputs: readonly SuggestionSearchInput[]): MetadataSearchRequest {
  const tracks = inputs.map(({ artist, title, fingerprint, duration }) => ({
    artist: artist.join(', '),
    title,
    ...(fingerprint && duration && { fingerprint, duration }),
  }));
  const services = ['musicbrainz', 'discogs', 'spotify'];
  return { tracks, services: tracks.some((track) => 'fingerprint' in track) ? ['acoustid', ...services] : services };
}

export async function searchMetadataBulk(request: MetadataSearchRequest): Promise<MetadataSearchResponse> {
  const { uniqueTracks, uniqueIndexToOriginalIndices, skippedCount } = dedupeTracksForSearch(request.tracks);
  if (skippedCount > 0) console.warn(`🔍 Skipped ${skippedCount} tracks with missing artist/title`);
  const totalSearched = request.tracks.length - skippedCount;
  const tracks = new Array<SearchedEntry | undefined>(request.tracks.length).fill(undefined);
  if (uniqueTracks.length === 0) return { totalSearched, tracks };

  const answer = await askCloud(searchAnswer, ['metadata-search', 'bulk'], {
    body: { ...request, tracks: uniqueTracks },
    signal: AbortSignal.timeout(TIMEOUT_MS),
    failure: ({ status, reason }) => `Metadata search API failed: ${status} - ${reason || 'Unknown error'}`,
  });
  if (!answer.tracks) throw new Error('Invalid API response: missing tracks array');
  for (const [index, places] of uniqueIndexToOriginalIndices.entries())
    for (const place of places) tracks[place] = answer.tracks[index];
  return { totalSearched, tracks };
}
