/*
 * Reads playlists, albums, artists and songs of the streaming services from the cloud, page by
 * page. The source type of an address picks a reader, which fetches one page and brings it into a
 * common form: its items, its gaps and whether it is the last. From the pages so far nextPlace
 * works out where to go on, and joinPages makes one answer of them.
 */
import { infiniteQueryOptions } from '@tanstack/react-query';
import { askCloud, type CloudOptions, cloudAddress } from '../../services/api';
import { type CloudPage, FIRST_PLACE, itemsOf, nextPlace, type PagePlace } from '../../services/cloud-pages';
import { type ResourceResponse, resourceResponseSchema } from '../cloud-records';
import type { PlaylistAddress } from '../detail/playlist-address';

type ResourceTrack = ResourceResponse['tracks'][number];

interface ResourcePage extends CloudPage<ResourceTrack> {
  resource: ResourceResponse;
}

type Reader = (address: PlaylistAddress, place: PagePlace, signal?: AbortSignal) => Promise<ResourcePage>;

/** Longer addresses do not reach the cloud. */
const LONGEST_ADDRESS = 2048;

const fetchSpotifyResource: Reader = async ({ resourceType, playlistId }, { offset }, signal) => {
  const songs = resourceType === 'artist' ? ['details'] : [];
  return countedPage(await read(['spotify', resourceType, playlistId, ...songs], { query: { offset }, signal }));
};

const fetchAppleMusicResource: Reader = async ({ resourceType, playlistId }, { offset }, signal) =>
  countedPage(await read(['apple-music', resourceType, playlistId], { query: { offset }, signal }));

/**
 * Goes on by cursor where the other two count an offset.
 */
const fetchTidalResource: Reader = async ({ resourceType, playlistId }, { cursor }, signal) => {
  const path = ['tidal', resourceType, playlistId];
  // Measured on the finished address, because encoding can make a cursor three times as long. One
  // that does not fit travels in the body.
  const isTooLong = cloudAddress(path, { cursor }).length > LONGEST_ADDRESS;
  const resource = await read(path, { ...(isTooLong ? { body: { cursor } } : { query: { cursor } }), signal });
  // The pagination inside data wins over the outer one. A missing or empty cursor ends the list.
  const next = (resource.data.pagination ?? resource.pagination)?.cursor;
  return { ...pageOf(resource), cursor: next ?? undefined, isLast: !next };
};

/** By the first word of a playlist's address. */
const READERS: Record<string, Reader> = {
  spotify: fetchSpotifyResource,
  apple_music: fetchAppleMusicResource,
  tidal: fetchTidalResource,
};

function read(path: string[], options: CloudOptions): Promise<ResourceResponse> {
  return askCloud(resourceResponseSchema, path, {
    ...options,
    // Gives "HTTP 404: Not Found", for example. A reason that is merely the body again gives way
    // to the status text, and if that is empty, "HTTP 404" stands alone.
    failure: ({ status, statusText, body, reason }) =>
      [`HTTP ${status}`, reason === body ? statusText : reason].filter(Boolean).join(': '),
  });
}

function countedPage(resource: ResourceResponse): ResourcePage {
  // Only an explicit false marks the last page. Without pagination the page counts as not the
  // last, and the end is left to nextPlace.
  return { ...pageOf(resource), isLast: resource.pagination?.has_more === false };
}

function pageOf(resource: ResourceResponse): ResourcePage {
  return { resource, items: resource.tracks, gaps: resource.gaps };
}

/** A playlist, album, artist or song of a streaming service, page by page. Kept as it came until it is imported again. */
export const streamingResource = (address: PlaylistAddress) =>
  infiniteQueryOptions({
    queryKey: ['streaming-resource', address.sourceType, address.resourceType, address.playlistId],
    queryFn: ({ pageParam, signal }) => {
      const reader = READERS[address.sourceType];
      // Thrown inside the query, so it arrives as a failure of the query like one of the network.
      if (!reader) throw new Error(`Unsupported source type: ${address.sourceType}`);
      return reader(address, pageParam, signal);
    },
    initialPageParam: FIRST_PLACE,
    // Takes all pages, not just the last, so the next place can rest on everything that has come.
    getNextPageParam: (_last, pages) => nextPlace(pages),
    staleTime: Number.POSITIVE_INFINITY,
    gcTime: Number.POSITIVE_INFINITY,
  });

/** All that has come so far, as one answer. */
export function joinPages(pages: readonly ResourcePage[], id: string): ResourceResponse | undefined {
  // No page yet gives undefined. Everything but the songs and artists is that of the first page,
  // with the id replaced by the one asked for.
  const first = pages[0]?.resource;
  return (
    first && {
      ...first,
      data: { ...first.data, id },
      tracks: itemsOf(pages),
      artists: pages.flatMap(({ resource }) => resource.artists ?? []),
    }
  );
}
