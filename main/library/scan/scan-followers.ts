import type { StartupSteps } from '../../shell/startup-orchestrator';

/** What other parts of the application do once the library has been read. A part that is not there is passed over. */
export type ScanFollowers = Pick<StartupSteps, 'syncDjPrograms' | 'generateFingerprints'> & {
  scanForDuplicates?: (reason: 'metadata-scan-complete' | 'post-fingerprint') => Promise<void>;
};
