/*
 * Answers the window's requests about fingerprints. Starting, cancelling and progress go to the
 * generation service, while lookups and totals are read from the repository. A start is answered
 * as soon as the work is handed to the background, so the window learns of the rest from the
 * status request or the progress messages of the service.
 */
import { Refusal } from '../../../common/refusal';
import { inBackground } from '../../in-background';
import { handleWithAuth, unsuccessful } from '../../shell/requests';
import type { FingerprintGenerationService } from './fingerprint-generation';
import type { AudioFingerprintRepository } from './fingerprint-repository';

interface FingerprintServices {
  generation: FingerprintGenerationService;
  fingerprints: AudioFingerprintRepository;
}

/** What the window follows of the fingerprints while they are made. */
export function setupFingerprintHandlers({ generation, fingerprints }: FingerprintServices): void {
  handleWithAuth(
    'fingerprint:generate-start',
    () => {
      // The service only resolves with 'no program' or 'already running', and a background call
      // would not carry that to the window, so both cases are refused here first.
      if (!generation.isAvailable()) throw new Refusal('no-fpcalc');
      if (generation.isGenerating()) throw new Refusal('fingerprints-running');
      inBackground('generating fingerprints', () => generation.generate({ retryFailed: true }));
      return { success: true };
    },
    { toFailedAnswer: unsuccessful },
  );
  handleWithAuth('fingerprint:generate-cancel', () => {
    generation.cancel();
    return { success: true };
  });
  handleWithAuth('fingerprint:generate-status', () => generation.getProgress());
  handleWithAuth('fingerprint:get-by-track', (_request, trackId) => fingerprints.getByTrackIds([trackId])[0] ?? null, {
    failure: (trackId) => `Error getting fingerprint for track ${trackId}:`,
  });
  // Failed tracks have rows too, but nothing to compare, so they are left out here. The request
  // for a single track does yield them, with their status.
  handleWithAuth(
    'fingerprint:get-batch',
    (_request, trackIds) => fingerprints.getByTrackIds(trackIds).filter(({ status }) => status === 'completed'),
    { failure: 'Error getting fingerprints batch:' },
  );
  handleWithAuth('fingerprint:get-stats', () => fingerprints.getStats(), {
    failure: 'Error getting fingerprint stats:',
  });
}
