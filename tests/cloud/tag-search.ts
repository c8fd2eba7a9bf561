/*
 * Answers the bulk search for tags by asking the given `know` function about each track, and reads
 * back from the cloud's record of requests which titles were searched for. Route and record share
 * one path, so they cannot drift apart.
 */
import type { SearchedTrack } from '../../ui/tag-suggestions/search/merged-tracks';
import type { MetadataSearchRequest } from '../../ui/tag-suggestions/search/metadata-search';
import type { SearchedEntry } from '../../ui/tag-suggestions/search/searched-entry';
import type { StandInCloud } from '../stand-in-cloud';
import type { Routes } from './routes';

export const TAG_SEARCH = '/metadata-search/bulk';

/** Knows music: answers the search for better tags. */
export function tagSearch(know: (track: SearchedTrack) => SearchedEntry): Routes {
  return {
    [`POST ${TAG_SEARCH}`]: ({ body }) => {
      const { tracks, services } = body as MetadataSearchRequest;
      // One entry for each track, in the order of the request. A track that is not known still has
      // its entry, with `found` unset or false, and only lowers the total.
      const entries = tracks.map(know);
      const totalFound = entries.filter(({ found }) => found).length;
      const answer = { totalSearched: tracks.length, totalFound, servicesSearched: services, tracks: entries };
      return { ...answer, searchedAt: new Date().toISOString(), processingTimeMs: 1 };
    },
  };
}

/** The titles that each request asked for, answered or not. */
export function askedTitles({ requests }: StandInCloud): string[][] {
  // One list per request, so a search that was sent twice shows up twice.
  const searches = requests.filter(({ path }) => path === TAG_SEARCH);
  return searches.map(({ body }) => (body as MetadataSearchRequest).tracks.map(({ title }) => title));
}
