/*
 * Tests the diagnostics modules against real files and a small HTTP server that plays the cloud.
 * Modules under test are imported inside the tests, after `beforeEach` has reset the registry,
 * because breadcrumbs, user, installation id and the crashing flag live in module variables.
 * `openCloud` has to run before a report is posted, as it sets the address that the upload reads
 * from the environment.
 */
import { existsSync, mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { createServer, type Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
import { text } from 'node:stream/consumers';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { installTestShell, type TestShell } from '../../platform/testing';

let shell: TestShell;
let cloud: Server | undefined;

/** Every test is a run of its own: what a module remembers of the last one is forgotten. */
beforeEach(async () => {
  // The reset comes first, so that the shell is installed into the fresh copy of the module. The
  // modules that a test imports later share that copy.
  vi.resetModules();
  const { installDesktopShell } = await import('../../platform/desktop-shell');
  shell = installTestShell();
  installDesktopShell(shell);
});

afterEach(() => {
  vi.useRealTimers();
  // A silent cloud leaves its request open, and `close` alone would wait for that connection to
  // end.
  cloud?.closeAllConnections();
  cloud?.close();
  cloud = undefined;
  delete process.env.APP_API_URL;
});

/** Takes reports as the maker's cloud does; a silent one never answers. */
async function openCloud({ silent = false } = {}) {
  const received: { url?: string; report: Record<string, unknown> }[] = [];
  const server = createServer(async (request, response) => {
    // Recorded once the whole body has arrived, and before any answer, so a silent cloud still
    // shows what it was sent.
    received.push({ url: request.url, report: JSON.parse(await text(request)) });
    if (!silent) response.end();
  });
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  cloud = server;
  // Port 0 above lets the system choose a free port, which is read back here. The slash at the end
  // has to be removed by the upload, or the path would begin with two.
  process.env.APP_API_URL = `http://127.0.0.1:${(server.address() as AddressInfo).port}/`;
  return received;
}

test.each([
  ['answers', false],
  ['never answers', true],
])('a failure ends the process, with its report on disk and sent to a cloud that %s', async (_name, silent) => {
  const received = await openCloud({ silent });
  const { addBreadcrumb } = await import('./breadcrumbs');
  const { setCrashReporterUser } = await import('./identity');
  const { handleFatalCrash } = await import('./fatal-crash');
  setCrashReporterUser('user-1');
  for (let count = 1; count <= 60; count++) addBreadcrumb('volume', 'mount', { count });

  // Replaces the timer behind the hard limit, but not AbortSignal.timeout, which does not go
  // through the global setTimeout. The time limit of the post therefore still runs in real time.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  // The expectation is attached before the clock moves, so the rejection has a handler by the time
  // it comes.
  const end = expect(handleFatalCrash('unhandledRejection', 42)).rejects.toThrow('The process ended with code 1.');
  // The hard limit calls `end` while the post is still waiting, and the error of the test shell's
  // exit surfaces from the advancing clock. The promise itself rejects later, when the post gives
  // up and `end` runs a second time.
  if (silent) expect(() => vi.advanceTimersByTime(5500)).toThrow('The process ended with code 1.');
  await end;

  const folder = join(shell.process.userDataFolder, 'diagnostics');
  const [file = ''] = readdirSync(folder);
  expect(file).toMatch(/^unhandledRejection-\d{4}-\d\d-\d\dT\d\d-\d\d-\d\d-\d{3}Z\.json$/);
  const report = JSON.parse(readFileSync(join(folder, file), 'utf8'));
  expect(report).toMatchObject({
    appUserId: 'user-1',
    installationId: readFileSync(join(shell.process.userDataFolder, 'installation-id.txt'), 'utf8'),
    error: { name: 'NonErrorRejection', message: '42', stack: '' },
  });
  // Of the 60 events the report holds those counted 11 to 60, with the newest at the end.
  expect(report.breadcrumbs).toHaveLength(50);
  expect(report.breadcrumbs.at(-1).data).toEqual({ count: 60 });
  expect(received).toEqual([{ url: '/support/diagnostics', report }]);
});

test('a run that did not end in order is reported at the next start, once', async () => {
  const received = await openCloud();
  const { startCrashReporter, stopCrashReporter } = await import('./crash-reporter');
  startCrashReporter();
  // The first start leaves its account on disk, and the second takes it for that of a run that
  // never ended in order.
  startCrashReporter();
  await expect.poll(() => received).toHaveLength(1);
  expect(received[0]).toMatchObject({ url: '/support/crash-reports', report: { appUserId: 'anonymous' } });
  // Removes the account, so the next start finds nothing to report and the count stays at one.
  stopCrashReporter();
  startCrashReporter();
  stopCrashReporter();
  expect(received).toHaveLength(1);
  expect(existsSync(join(shell.process.userDataFolder, 'crash-report.json'))).toBe(false);
});

test('only the newest reports are kept', async () => {
  const folder = join(shell.process.userDataFolder, 'diagnostics');
  mkdirSync(folder);
  writeFileSync(join(folder, 'notes.txt'), '');
  const { buildDiagnostic, writeDiagnosticToDisk } = await import('./diagnostic-report');
  const report = buildDiagnostic('rendererCrash', new Error('gone'));
  // Writes 22 reports, for the seconds 10 to 31, which is two more than are kept. The changing
  // timestamp gives each a file name of its own.
  for (let second = 10; second < 32; second++) {
    writeDiagnosticToDisk({ ...report, timestamp: `2025-03-07T09:04:${second}.123Z` });
  }
  const files = readdirSync(folder);
  // The 20 kept reports and notes.txt, which pruning leaves alone because it does not end in
  // .json.
  expect(files).toHaveLength(21);
  expect(files).toContain('notes.txt');
  expect(files).toContain('rendererCrash-2025-03-07T09-04-31-123Z.json');
});

test.each([
  ['a valid id is kept', '0F8FAD5B-D9CB-469F-A165-70867728950E\n', '0F8FAD5B-D9CB-469F-A165-70867728950E'],
  ['anything else is replaced', 'no id', expect.stringMatching(/^[0-9a-f-]{36}$/)],
])('%s', async (_name, stored, expected) => {
  // Stored before the import, as the id is read from disk once and then cached. The valid case
  // also shows that capitals pass and that the newline is trimmed.
  writeFileSync(join(shell.process.userDataFolder, 'installation-id.txt'), stored);
  const { getInstallationId } = await import('./installation-id');
  expect(getInstallationId()).toEqual(expected);
});

test('large data never reaches the list of recent events', async () => {
  const { addBreadcrumb, getRecentBreadcrumbs } = await import('./breadcrumbs');
  const circular: Record<string, unknown> = {};
  circular.self = circular;
  // {"text":"…"} takes 11 bytes around its text.
  const fitting = { text: 'x'.repeat(1013) };
  // Tries both sides of the limit of 1024 bytes: 1013 + 11 fits exactly, while 1014 + 11 makes
  // 1025 and is cut. The preview keeps 960 characters, 9 of them before the text, which leaves
  // 951.
  for (const data of [fitting, { text: 'x'.repeat(1014) }, circular]) addBreadcrumb('test', 'data', data);
  expect(getRecentBreadcrumbs().map(({ data }) => data)).toEqual([
    fitting,
    { _truncated: true, _originalBytes: 1025, preview: `{"text":"${'x'.repeat(951)}…` },
    { _unserializable: true },
  ]);
  // With the three from above, 203 events have been added, so the oldest three drop out of the
  // ring.
  for (let count = 0; count < 200; count++) addBreadcrumb('test', 'more');
  expect(getRecentBreadcrumbs(500)).toHaveLength(200);
  // Zero needs a case of its own in the code, since slice(-0) would return the whole list.
  expect(getRecentBreadcrumbs(0)).toEqual([]);
});
