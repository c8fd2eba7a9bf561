/*
 * Adds up what the syncs found, in two steps: the results of one program's libraries are merged
 * into one, which is then added to a total over the programs. Merging builds a new object, while
 * adding changes the total in place, so each job needs a fresh total to start from.
 */
import type { DjProgramSlug } from '../../../common/dj';
import type { DjAppSyncResult, DjSyncResult } from '../../../common/dj-sync';

const COUNTS = [
  'tracksFound',
  'tracksMatched',
  'cratesImported',
  'playlistsImported',
  'cuePointsImported',
  'loopsImported',
  'historyEntriesImported',
] as const;

export function createEmptyAggregatedResult(): DjSyncResult {
  return {
    tracksFound: 0,
    tracksMatched: 0,
    cratesImported: 0,
    cuePointsImported: 0,
    loopsImported: 0,
    historyEntriesImported: 0,
    duration: 0,
    errors: [],
    appResults: {},
  };
}

/** The libraries of one program together. */
export function mergeLocation(program: DjAppSyncResult | undefined, location: DjAppSyncResult): DjAppSyncResult {
  if (!program) return location;
  const merged = { ...program, errors: [...program.errors, ...location.errors] };
  for (const count of COUNTS) {
    // A count that the program's result lacks stays absent; one that only the location lacks adds
    // 0.
    if (merged[count] !== undefined) merged[count] += location[count] ?? 0;
  }
  return merged;
}

export function addProgram(result: DjSyncResult, slug: DjProgramSlug, program: DjAppSyncResult): void {
  result.appResults[slug] = program;
  result.tracksFound += program.tracksFound;
  result.tracksMatched += program.tracksMatched;
  // Playlists count as crates in the total: 2 crates of one program and 1 playlist of another give
  // 3.
  result.cratesImported += (program.cratesImported ?? 0) + (program.playlistsImported ?? 0);
  result.cuePointsImported += program.cuePointsImported;
  result.loopsImported += program.loopsImported;
  result.historyEntriesImported += program.historyEntriesImported;
  result.errors.push(...program.errors);
}
