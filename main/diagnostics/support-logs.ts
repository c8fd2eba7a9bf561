/*
 * Serves the two requests of the support page: one collects the log for a ticket, the other shows
 * a notice that a reply has come. The log goes from `readEnd` through gzip to base64, and is cut
 * from the front where it is too large, so that the newest lines survive. Both handlers log their
 * failures instead of passing them on.
 */
import { open } from 'node:fs/promises';
import { promisify } from 'node:util';
import { gzip } from 'node:zlib';
import type { SupportLogFile } from '../../common/shell';
import { desktopShell } from '../../platform/desktop-shell';
import { logger } from '../logger';
import { sendToMainWindow, withMainWindow } from '../shell/main-window';
import { handle } from '../shell/requests';

const MB = 1024 * 1024;
const READ_LIMIT = 100 * MB;
const COMPRESSED_LIMIT = 32 * MB;

const compress = promisify(gzip);

/** What a support ticket asks of the main process. It answers before sign-in too. */
export function setupSupportHandlers(): void {
  handle('support:getLogFiles', getLogFiles);
  handle('support:showNotification', showReplyNotice);
}

/** The end of the current log, packed. Empty when it cannot be read: a ticket goes out without it then. */
async function getLogFiles(): Promise<SupportLogFile[]> {
  try {
    let log = await readEnd(logger.getLogPath(), READ_LIMIT);
    let packed = await compress(log);
    if (packed.length > COMPRESSED_LIMIT) {
      // The raw log is halved and packed again, because a piece cut from the packed data could not
      // be unpacked. The negative start keeps the end: of 34 MB, the last 17 MB remain.
      log = log.subarray(-Math.floor(log.length / 2));
      packed = await compress(log);
      logger.info(`[Support] Log re-compressed after halving to ${log.length / MB}MB raw`);
    }
    return [{ filename: 'harbenlow.log.gz', data: packed.toString('base64') }];
  } catch (error) {
    logger.error('[Support] Failed to collect log file:', error);
    return [];
  }
}

async function readEnd(path: string, limit: number): Promise<Buffer> {
  const file = await open(path);
  try {
    const { size } = await file.stat();
    const length = Math.min(size, limit);
    // Starts reading where the last `length` bytes begin. A log of 101 MB is read from 1 MB on,
    // and one below the limit from 0.
    const { buffer, bytesRead } = await file.read(Buffer.alloc(length), 0, length, size - length);
    logger.info(`[Support] Collected harbenlow.log${size > limit ? ` (truncated to last ${limit / MB}MB)` : ''}`);
    // A file that shrank after its size was taken yields fewer bytes, and the unused zeros of the
    // buffer must not end up in the log.
    return buffer.subarray(0, bytesRead);
  } finally {
    await file.close();
  }
}

function showReplyNotice(): void {
  try {
    desktopShell().desktop.notify({
      title: 'Harbenlow Support',
      body: 'The support team has replied to your ticket',
      onClick: () =>
        withMainWindow(async (window) => {
          await window.show();
          await window.focus();
          // Comes last, so that the window is already in front when its page changes.
          sendToMainWindow('support:navigate');
        }),
    });
  } catch (error) {
    logger.error('[Support] Failed to show notification:', error);
  }
}
