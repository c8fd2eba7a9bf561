/*
 * Starts the work that follows a scan of the library or of tags, without making the caller wait.
 * After a library scan the DJ sync runs beside the fingerprints, and the search for duplicates
 * waits for the fingerprints alone. Failures end up in the log, not with the caller.
 */
import { inBackground } from './in-background';
import type { ScanFollowers } from './later-features';
import { logger } from './logger';
import type { ServiceManager } from './service-manager';
import { withTimeLimit } from './time-limit';

const FINGERPRINT_LIMIT_MS = 30 * 60_000;

export const scanFollowers = ({ dj, duplicates }: ServiceManager): ScanFollowers => ({
  syncDjPrograms: () => dj.sync.service.runFullSyncInTurn(),
  generateFingerprints: (options) => duplicates.generation.generate(options),
  scanForDuplicates: (reason) => duplicates.schedule.triggerDuplicateScan(reason),
});

/** Runs beside whatever comes next. Where only tags were read, the other programs and the sound are as they were. */
export function followScan(read: 'library' | 'tags', followers: ScanFollowers): void {
  const { syncDjPrograms, generateFingerprints, scanForDuplicates } = followers;
  if (read === 'tags') {
    inBackground('looking for duplicates after tags were read', () => scanForDuplicates('metadata-scan-complete'));
    return;
  }
  const warn = (failure: string) => (error: unknown) => logger.warn(failure, error);
  // The second argument of `then` handles a failed sync only, and nothing below waits for this
  // chain.
  syncDjPrograms().then(({ tracksMatched, cuePointsImported, loopsImported }) => {
    const imported = `imported ${cuePointsImported} cue points, ${loopsImported} loops`;
    logger.info(`🎧 Post-scan DJ sync complete: matched ${tracksMatched} tracks, ${imported}`);
  }, warn('🎧 Post-scan DJ sync failed:'));
  const fingerprints = generateFingerprints({ retryFailed: true });
  // The first `catch` stands before `then`, so duplicates are looked for even after a failure or a
  // timeout.
  withTimeLimit(fingerprints, FINGERPRINT_LIMIT_MS, 'Fingerprint poll timed out after 30 minutes')
    .catch(warn('🔊 Failed to trigger fingerprint generation:'))
    .then(() => scanForDuplicates('post-fingerprint'))
    .catch(warn('🔍 Duplicate scan after the library scan:'));
}
