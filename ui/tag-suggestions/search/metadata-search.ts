import { apiPost } from '../../services/api';
import { dedupeTracksForSearch, type SearchedTrack } from './merged-tracks';
import { readEntry, type SearchedEntry } from './searched-entry';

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

export interface MetadataSearchResponse {
  searchedAt: string;
  totalSearched: number;
  totalFound: number;
  servicesSearched: string[];
  /** In the order of the request. A track that was not looked up has no entry. */
  tracks: (SearchedEntry | undefined)[];
  processingTimeMs: number;
}

const SEARCH_PATH = '/metadata-search/bulk';
/** The cloud asks its sources one by one. Whoever takes longer has lost the request. */
const TIMEOUT_MS = 120_000;

/** The cloud answered, but not the question. */
export class MetadataSearchError extends Error {
  override readonly name = 'MetadataSearchError';

  constructor(
    readonly status: number,
    details: string,
    /** How long the cloud wants to be left alone. */
    readonly retryAfterMs = 0,
  ) {
    super(`Metadata search API failed: ${status} - ${details}`);
  }
}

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
  if (uniqueTracks.length === 0) return nothingFound(request);

  const response = await apiPost(
    SEARCH_PATH,
    { ...request, tracks: uniqueTracks },
    { signal: AbortSignal.timeout(TIMEOUT_MS) },
  );
  if (!response.ok) throw await failureOf(response);

  const answer: MetadataSearchResponse = await response.json();
  if (!Array.isArray(answer?.tracks)) throw new Error('Invalid API response: missing tracks array');
  const tracks = new Array<SearchedEntry | undefined>(request.tracks.length).fill(undefined);
  for (const [index, places] of uniqueIndexToOriginalIndices.entries()) {
    const entry = readEntry(answer.tracks[index]);
    for (const place of places) tracks[place] = entry;
  }
  return { ...answer, totalSearched: request.tracks.length - skippedCount, tracks };
}

function nothingFound({ services }: MetadataSearchRequest): MetadataSearchResponse {
  return {
    searchedAt: new Date().toISOString(),
    totalSearched: 0,
    totalFound: 0,
    servicesSearched: services,
    tracks: [],
    processingTimeMs: 0,
  };
}

async function failureOf(response: Response): Promise<MetadataSearchError> {
  const { status, statusText, headers } = response;
  const body = await response.text().catch(() => `HTTP ${status}: ${statusText}`);
  const details = messageIn(body) || 'Unknown error';
  console.error('Metadata search failed:', { status, statusText, details, path: SEARCH_PATH });
  return new MetadataSearchError(status, details, retryAfterMs(headers.get('Retry-After')));
}

function messageIn(body: string): string {
  try {
    return JSON.parse(body).message ?? body;
  } catch {
    // Some servers on the way answer with a page.
    return body;
  }
}

/** The header holds seconds, or the time itself. */
function retryAfterMs(header: string | null): number {
  if (!header) return 0;
  const seconds = Number(header);
  const wait = Number.isNaN(seconds) ? Date.parse(header) - Date.now() : seconds * 1000;
  return Math.max(wait, 0) || 0;
}
