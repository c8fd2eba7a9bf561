/*
 * Tests the support handlers through the requests that they register on a test shell. The log
 * tests write straight to the logger's own file, then unpack the attachment and compare it with
 * what was written.
 */
import { randomBytes } from 'node:crypto';
import { rmSync, truncateSync, writeFileSync } from 'node:fs';
import { gunzipSync } from 'node:zlib';
import { beforeEach, expect, test } from 'vitest';
import { installTestShell, type TestShell, type TestWindow } from '../../platform/testing';
import { logger } from '../logger';
import { setupSupportHandlers } from './support-logs';

const MB = 1024 * 1024;

let shell: TestShell;

beforeEach(() => {
  shell = installTestShell();
  setupSupportHandlers();
});

async function attachedLog(): Promise<Buffer> {
  const [file] = await shell.invoke('support:getLogFiles');
  expect(file?.filename).toBe('harbenlow.log.gz');
  return gunzipSync(Buffer.from(file?.data ?? '', 'base64'));
}

test('a ticket gets the end of the log, and less of one that does not pack well', async () => {
  const log = logger.getLogPath();
  writeFileSync(log, 'the whole log');
  expect((await attachedLog()).toString()).toMatch(/^the whole log/);

  // Extends the file with zeros to 101 MB. They pack to very little, so the read limit alone cuts
  // the log, to 100 MB.
  truncateSync(log, 101 * MB);
  expect((await attachedLog()).length).toBe(100 * MB);

  // Random bytes hardly shrink: 34 MB stays above the packed limit of 32 MB and is halved to about
  // 17 MB. The bound of 18 MB leaves room for lines that the logger adds.
  const noise = randomBytes(34 * MB);
  writeFileSync(log, noise);
  expect((await attachedLog()).length).toBeLessThan(18 * MB);

  rmSync(log);
  expect(await shell.invoke('support:getLogFiles')).toEqual([]);
});

test('a click on the notice of a reply opens the support page', async () => {
  const window = (await shell.windows.create({ width: 1200, height: 800, show: false })) as TestWindow;
  await shell.invoke('support:showNotification');
  shell.desktop.notices[0]?.onClick?.();
  // The message is sent after showing and focusing, so once it has arrived the window's state can
  // be checked without waiting.
  await expect.poll(() => window.payloads('support:navigate')).toHaveLength(1);
  expect(window.isVisible && window.isFocused).toBe(true);
});
