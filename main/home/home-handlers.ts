/*
 * Connects the requests of the home page to the methods of LibraryAnalytics, each with a failure
 * name of its own. The queries go through the runner that is passed in, by default the shared
 * database worker. A request counts anew, as no figure is kept for the next one.
 */
import { DatabaseWorkerService, type SqlQueryRunner } from '../database/worker/database-worker-service';
import { handleOrFailAs } from '../shell/requests';
import { LibraryAnalytics } from './library-analytics';

/** The figures of the home page. */
export function setupHomeHandlers(db: SqlQueryRunner = DatabaseWorkerService.getInstance()): void {
  // One instance serves all requests. It holds nothing but the runner, so that requests may
  // overlap.
  const library = new LibraryAnalytics(db);
  handleOrFailAs('analytics:get-total-tracks', 'no-total-tracks', () => library.getTotalTracksCount());
  handleOrFailAs('analytics:get-duplicates-count', 'no-duplicates-count', () => library.getDuplicatesCount());
  handleOrFailAs('analytics:get-key-distribution', 'no-key-distribution', () => library.getKeyDistribution());
  handleOrFailAs('analytics:get-missing-keys-stats', 'no-missing-keys-stats', () => library.getMissingKeysStats());
  handleOrFailAs('analytics:get-genre-breakdown', 'no-genre-breakdown', () => library.getGenreBreakdown());
  handleOrFailAs('analytics:get-video-audio-ratio', 'no-video-audio-ratio', () => library.getVideoAudioRatio());
  handleOrFailAs('analytics:get-bpm-distribution', 'no-bpm-distribution', () => library.getBpmDistribution());
  handleOrFailAs('analytics:get-file-format-breakdown', 'no-file-format-breakdown', () =>
    library.getFileFormatBreakdown(),
  );
  handleOrFailAs('analytics:get-library-health', 'no-library-health', () => library.getLibraryHealthMetrics());
  // The only request with an argument. A range that getTimeRangeDate does not know counts as all
  // time.
  handleOrFailAs('analytics:get-newest-additions', 'no-newest-additions', (range) => library.getNewestAdditions(range));
  handleOrFailAs('analytics:get-library-duration', 'no-library-duration', () => library.getLibraryDurationStats());
  handleOrFailAs('analytics:get-energy-distribution', 'no-energy-distribution', () => library.getEnergyDistribution());
  handleOrFailAs('analytics:get-era-breakdown', 'no-era-breakdown', () => library.getEraBreakdown());
}
