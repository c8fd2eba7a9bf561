/*
 * Connects each analytics request to the method of LibraryAnalytics that computes its figure, and
 * leaves sign-in and failures to `answer`.
 */
import { answer } from './answer';
import type { LibraryAnalytics } from './library-analytics';

/** The figures of the home page. */
export function setupLibraryAnalyticsHandlers(library: LibraryAnalytics): void {
  // The second text serves both messages of a failure: the window reads "Failed to get total
  // tracks count" and the log "Error getting total tracks count". It therefore has to begin with
  // one of the verbs that `answer` knows.
  answer('analytics:get-total-tracks', 'get total tracks count', () => library.getTotalTracksCount());
  answer('analytics:get-duplicates-count', 'get duplicates count', () => library.getDuplicatesCount());
  answer('analytics:get-key-distribution', 'get key distribution', () => library.getKeyDistribution());
  answer('analytics:get-missing-keys-stats', 'get missing keys stats', () => library.getMissingKeysStats());
  answer('analytics:get-genre-breakdown', 'get genre breakdown', () => library.getGenreBreakdown());
  answer('analytics:get-video-audio-ratio', 'get video/audio ratio', () => library.getVideoAudioRatio());
  answer('analytics:get-bpm-distribution', 'get BPM distribution', () => library.getBpmDistribution());
  answer('analytics:get-file-format-breakdown', 'get file format breakdown', () => library.getFileFormatBreakdown());
  answer('analytics:get-library-health', 'get library health metrics', () => library.getLibraryHealthMetrics());
  // The one request here that takes an argument: the range comes from the window and is passed on
  // as it is.
  answer('analytics:get-newest-additions', 'get newest additions', (range) => library.getNewestAdditions(range));
  answer('analytics:get-library-duration', 'get library duration', () => library.getLibraryDurationStats());
  answer('analytics:get-energy-distribution', 'get energy distribution', () => library.getEnergyDistribution());
  answer('analytics:get-era-breakdown', 'get era breakdown', () => library.getEraBreakdown());
}
