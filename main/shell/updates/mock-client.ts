/*
 * Plays a release check, a download and an installation with timers and a message box, so nothing
 * is fetched or written to disk. It keeps no state between calls, and the same update can be
 * played again and again.
 */
import { setTimeout as wait } from 'node:timers/promises';
import type { UpdateDownloadProgress, UpdateReleaseInfo } from '../../../common/updates';
import { desktopShell } from '../../../platform/desktop-shell';
import { inBackground } from '../../in-background';
import { logger } from '../../logger';
import { getMainWindow } from '../main-window';
import type { UpdateClient } from './update-client';

/**
 * The updater compares this with the running version: 1.9.0 is offered the update, 2.0.0 counts as
 * up to date, and 2.1.0 ends in the refusal 'update-older'.
 */
const MOCK_VERSION = '2.0.0';
const MOCK_FILE_SIZE = 150 * 1024 * 1024;
const CHECK_DURATION_MS = 1500;
const DOWNLOAD_STEPS = 50;
const STEP_DURATION_MS = 100;

/** Plays an update for a developer who works on the screens that show one. */
export class MockUpdateClient implements UpdateClient {
  async latestRelease(): Promise<UpdateReleaseInfo> {
    await wait(CHECK_DURATION_MS);
    return { version: MOCK_VERSION, releaseDate: new Date().toISOString() };
  }

  async download(_release: UpdateReleaseInfo, onProgress: (progress: UpdateDownloadProgress) => void): Promise<void> {
    for (let step = 1; step <= DOWNLOAD_STEPS; step++) {
      await wait(STEP_DURATION_MS);
      const share = step / DOWNLOAD_STEPS;
      // Fifty steps of 100 ms take about five seconds. Step 25 gives a share of 0.5, so 50 percent
      // and 78,643,200 of 157,286,400 bytes.
      onProgress({ percent: share * 100, transferred: share * MOCK_FILE_SIZE, total: MOCK_FILE_SIZE });
    }
  }

  async quitAndInstall(): Promise<void> {
    const box = {
      type: 'info',
      title: 'Mock Update Installation',
      message: 'In production, the app would now restart and install the update.',
      detail: `Mock update to version ${MOCK_VERSION} would be installed.`,
    } as const;
    // The start-up goes on behind it.
    inBackground('playing an installation', () => desktopShell().dialogs.showMessage(box, getMainWindow()));
  }

  finish(): void {
    logger.info('Mock updater cleaned up');
  }
}
