import { DatabaseWorkerService, type SqlQueryRunner } from '../database/worker/database-worker-service';
import { failingAs, handleWithAuth } from '../shell/requests';
import { LibraryAnalytics } from './library-analytics';

/** The figures of the home page. */
export function setupHomeHandlers(db: SqlQueryRunner = DatabaseWorkerService.getInstance()): void {
  const library = new LibraryAnalytics(db);
  handleWithAuth('analytics:get-total-tracks', () => library.getTotalTracksCount(), failingAs('no-total-tracks'));
  handleWithAuth(
    'analytics:get-duplicates-count',
    () => library.getDuplicatesCount(),
    failingAs('no-duplicates-count'),
  );
  handleWithAuth(
    'analytics:get-key-distribution',
    () => library.getKeyDistribution(),
    failingAs('no-key-distribution'),
  );
  handleWithAuth(
    'analytics:get-missing-keys-stats',
    () => library.getMissingKeysStats(),
    failingAs('no-missing-keys-stats'),
  );
  handleWithAuth('analytics:get-genre-breakdown', () => library.getGenreBreakdown(), failingAs('no-genre-breakdown'));
  handleWithAuth(
    'analytics:get-video-audio-ratio',
    () => library.getVideoAudioRatio(),
    failingAs('no-video-audio-ratio'),
  );
  handleWithAuth(
    'analytics:get-bpm-distribution',
    () => library.getBpmDistribution(),
    failingAs('no-bpm-distribution'),
  );
  handleWithAuth(
    'analytics:get-file-format-breakdown',
    () => library.getFileFormatBreakdown(),
    failingAs('no-file-format-breakdown'),
  );
  handleWithAuth(
    'analytics:get-library-health',
    () => library.getLibraryHealthMetrics(),
    failingAs('no-library-health'),
  );
  handleWithAuth(
    'analytics:get-newest-additions',
    (_request, range) => library.getNewestAdditions(range),
    failingAs('no-newest-additions'),
  );
  handleWithAuth(
    'analytics:get-library-duration',
    () => library.getLibraryDurationStats(),
    failingAs('no-library-duration'),
  );
  handleWithAuth(
    'analytics:get-energy-distribution',
    () => library.getEnergyDistribution(),
    failingAs('no-energy-distribution'),
  );
  handleWithAuth('analytics:get-era-breakdown', () => library.getEraBreakdown(), failingAs('no-era-breakdown'));
}
