/*
 * Runs the updater against a real HTTP server on this machine and an installation in a temporary
 * folder. publish() puts a signed release and its archive into the files that the server hands
 * out, and startUpdater() connects feed, client and installation to them. The tests then compare
 * the channels that the window was sent and what is left in the folder. The last tests pass the
 * feed by and work on the installation and the launcher script directly.
 */
import { execFileSync } from 'node:child_process';
import { createHash, generateKeyPairSync, sign } from 'node:crypto';
import {
  copyFileSync,
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  writeFileSync,
} from 'node:fs';
import { createServer, type Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { installTestShell, type TestShell, type TestWindow } from '../../../platform/testing';
import { Installation } from './installation';
import { ReleaseClient } from './release-client';
import { ReleaseFeed, SYSTEM } from './release-feed';
import { Updater } from './updater';

/**
 * The feed gets only the public half of this pair, so a release signed with the other pair must be
 * refused.
 */
const maker = generateKeyPairSync('ed25519');
const stranger = generateKeyPairSync('ed25519');

let shell: TestShell;
let window: TestWindow;
let root: string;
let server: Server;
let updater: Updater | undefined;
/** What the feed's server holds, by name. A missing file is never answered. */
let files: Record<string, Buffer>;

beforeEach(async () => {
  shell = installTestShell();
  window = (await shell.windows.create({ width: 1200, height: 800 })) as TestWindow;
  root = mkdtempSync(join(tmpdir(), 'harbenlow-release-'));
  mkdirSync(join(root, 'versions', '1.2.3'), { recursive: true });
  writeFileSync(join(root, 'current'), '1.2.3');
  files = {};
  server = createServer((request, response) => {
    const file = files[request.url?.slice(1) ?? ''];
    if (file) response.end(file);
  });
  // Port 0 lets the system pick a free port. startUpdater() reads it from the server's address,
  // which exists only once the server listens.
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
});

afterEach(() => {
  // The variable keeps its updater from test to test, so stop() can be called more than once on
  // the same one.
  updater?.stop();
  // Requests for missing files stay open, and close() alone does not end a connection that still
  // waits for its answer.
  server.closeAllConnections();
  server.close();
  vi.restoreAllMocks();
  rmSync(root, { recursive: true });
  vi.useRealTimers();
});

interface PublishedRelease {
  version?: string;
  key?: typeof maker;
  change?: (archive: Buffer) => Buffer;
}

/** Puts a release into the feed, as `npm run package` makes it. */
function publish({ version = '1.3.0', key = maker, change = (archive) => archive }: PublishedRelease = {}): void {
  const folder = join(root, 'made', 'Harbenlow', 'versions', version);
  mkdirSync(folder, { recursive: true });
  writeFileSync(join(folder, 'package.json'), version);
  const archive = execFileSync('tar', ['-cz', '-C', join(root, 'made'), 'Harbenlow']);
  // Without this the folder would show up where tests list everything in the root.
  rmSync(join(root, 'made'), { recursive: true });
  // The release is signed as text and put into the feed as that same string, so the signature can
  // be checked over exactly the bytes that were signed.
  const release = JSON.stringify({
    version,
    system: SYSTEM,
    file: 'package.tar.gz',
    size: archive.length,
    sha256: createHash('sha256').update(archive).digest('hex'),
  });
  // Ed25519 does its own hashing, so no digest may be named here.
  const signature = sign(null, Buffer.from(release), key.privateKey).toString('base64');
  files[`latest-${SYSTEM}.json`] = Buffer.from(JSON.stringify({ release, signature }));
  // The change comes after size and hash were taken, so that a changed archive contradicts its own
  // announcement.
  files['package.tar.gz'] = change(archive);
}

/**
 * Needs a listening server. The updater is also kept outside, for the clean-up after the test to
 * stop it.
 */
function startUpdater(): Updater {
  const { port } = server.address() as AddressInfo;
  const publicKey = maker.publicKey.export({ type: 'spki', format: 'der' }).toString('base64');
  const feed = new ReleaseFeed(`http://127.0.0.1:${port}`, publicKey);
  updater = new Updater(new ReleaseClient(feed, new Installation(root)));
  return updater;
}

const channels = () => window.sent.map(({ channel }) => channel);

test('an update that is found while the application starts is installed at once', async () => {
  publish();
  // Only these two are faked, before the updater sets its timers. Network and file access go on in
  // real time.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const updater = startUpdater();
  let hasStarted = false;
  void updater.checkOnStartup().then(() => {
    hasStarted = true;
  });
  await expect.poll(channels).toContain('update-downloaded');
  expect(channels()).toEqual(['update-mandatory', 'download-progress', 'update-downloaded']);
  // The download alone does not end the application. The relaunch follows within the 3000 ms that
  // are advanced next.
  expect(shell.process.ended).toBeUndefined();
  await vi.advanceTimersByTimeAsync(3000);
  expect(shell.process.ended).toBe('relaunch');
  // The promise stays open, so whoever waits for the check does not go on starting the old
  // version.
  expect(hasStarted).toBe(false);

  updater.stop();
  expect(readFileSync(join(root, 'current'), 'utf8')).toBe('1.3.0\n');
  expect(readFileSync(join(root, 'versions', '1.3.0', 'package.json'), 'utf8')).toBe('1.3.0');
  // The old version is still there beside the new one. It goes when the new one confirms that it
  // has started.
  expect(readdirSync(join(root, 'versions'))).toEqual(['1.2.3', '1.3.0']);
});

test('an update that is found later is offered, and comes only when the user wants it', async () => {
  publish();
  const updater = startUpdater();
  await updater.check();
  expect(channels()).toEqual(['update-available']);
  expect(readdirSync(join(root, 'versions'))).toEqual(['1.2.3']);
  await updater.download();
  // Only the last channel is compared, as progress may be reported before it.
  expect(channels().at(-1)).toBe('update-downloaded');
  expect(shell.process.ended).toBeUndefined();
});

test('an application that is up to date starts', async () => {
  publish({ version: '1.2.3' });
  await startUpdater().checkOnStartup();
  expect(channels()).toEqual(['update-not-available']);
});

// The first three cases keep a valid signature and spoil the archive: bytes 100 to 109 become zero
// at the same length, only 10 bytes arrive, or twice the announced size. The last is signed
// correctly but lies below the installed 1.2.3, which counts as an error and not as being up to
// date.
test.each<[string, PublishedRelease]>([
  ['a damaged package', { change: (archive) => archive.fill(0, 100, 110) }],
  ['a download that breaks off', { change: (archive) => archive.subarray(0, 10) }],
  ['more than was announced', { change: (archive) => Buffer.concat([archive, archive]) }],
  ['a release with a strange signature', { key: stranger }],
  ['an older release', { version: '1.2.2' }],
])('%s is refused, and the application starts', async (_name, release) => {
  publish(release);
  await startUpdater().checkOnStartup();
  expect(channels().at(-1)).toBe('update-error');
  // Nothing of the refused download may stay behind, neither in the root nor among the versions.
  expect(readdirSync(root).sort()).toEqual(['current', 'versions']);
  expect(readdirSync(join(root, 'versions'))).toEqual(['1.2.3']);
});

test('a feed in trouble is asked twice more, and then the application starts without it', async () => {
  const updater = startUpdater();
  // Closed only now, because startUpdater() needs the port. From here on connections are refused.
  server.close();
  const { settledResults } = vi.spyOn(ReleaseFeed.prototype, 'latestRelease').mock;
  // Waits for the given attempt to fail. It turns on setImmediate, which is not faked, so real
  // network errors can arrive while the timers stand still.
  const attempts = async (count: number) => {
    while (settledResults[count - 1]?.type !== 'rejected') await new Promise(setImmediate);
  };
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const startup = updater.checkOnStartup();
  // The first round waits 10 seconds after attempt 1, the second 20 seconds after attempt 2. One
  // millisecond before the end there is still no new attempt, and the last millisecond starts it.
  for (const [count, delay] of [10_000, 20_000].entries()) {
    await attempts(count + 1);
    await vi.advanceTimersByTimeAsync(delay - 1);
    expect(settledResults).toHaveLength(count + 1);
    await vi.advanceTimersByTimeAsync(1);
  }
  await attempts(3);
  await startup;
  // The three failures together are reported once.
  expect(channels()).toEqual(['update-error']);
});

test('a server that says nothing holds the start for a minute at most, and its late update is only offered', async () => {
  publish();
  // Taken before the spy replaces it on the prototype, so that the held call can still go to the
  // real method.
  const { latestRelease } = ReleaseFeed.prototype;
  let answer = () => {};
  vi.spyOn(ReleaseFeed.prototype, 'latestRelease').mockImplementationOnce(async function (this: ReleaseFeed) {
    await new Promise<void>((resolve) => {
      // The function exists only once the feed has been asked. Calling the empty one before that
      // would release nothing.
      answer = resolve;
    });
    return latestRelease.call(this);
  });
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const startup = startUpdater().checkOnStartup();
  await vi.advanceTimersByTimeAsync(60_000);
  await startup;
  // The answer comes after the start was let go, so the update is not installed as mandatory.
  answer();
  await expect.poll(channels).toEqual(['update-available']);
});

test('a version that was started during the switch to another one leaves it in place', async () => {
  const installation = new Installation(root);
  mkdirSync(join(root, 'versions', '1.3.0'));
  installation.switchTo('1.3.0');
  writeFileSync(join(root, 'trying'), '1.3.0');
  await installation.confirm('1.2.3');
  // The confirmation from 1.2.3 removes "trying" but keeps "current" and "previous", as the switch
  // to 1.3.0 has yet to prove itself.
  expect(readdirSync(root).sort()).toEqual(['current', 'previous', 'versions']);
  expect(readFileSync(join(root, 'current'), 'utf8')).toBe('1.3.0\n');
  expect(readdirSync(join(root, 'versions'))).toEqual(['1.2.3', '1.3.0']);
});

test.skipIf(process.platform === 'win32')('the launcher leaves only that new version which did not start', () => {
  const launcher = join(root, 'Harbenlow');
  copyFileSync(join(import.meta.dirname, '..', '..', '..', 'tools', 'package', 'Harbenlow'), launcher);
  for (const version of ['1.2.3', '1.3.0', '1.3.1']) {
    mkdirSync(join(root, 'versions', version), { recursive: true });
    // Stands in for the real runtime: it prints its version and the failed version that the
    // launcher passes on, then ends without confirming its start.
    writeFileSync(join(root, 'versions', version, 'node'), `#!/bin/sh\necho ${version} $HARBENLOW_FAILED_VERSION`, {
      mode: 0o755,
    });
  }
  const start = () => execFileSync(launcher, { encoding: 'utf8' }).trim();
  expect(start()).toBe('1.2.3');
  new Installation(root).switchTo('1.3.0');
  // The first start tries 1.3.0. As that never confirmed, the second goes back to 1.2.3 and names
  // 1.3.0 as failed.
  expect([start(), start()]).toEqual(['1.3.0', '1.2.3 1.3.0']);
  // The user unpacks a newer one by hand.
  writeFileSync(join(root, 'current'), '1.3.1\n');
  expect([start(), start()]).toEqual(['1.3.1', '1.2.3 1.3.1']);
  // It is still starting.
  writeFileSync(join(root, 'trying'), `1.3.1 ${process.pid}\n`);
  // The process id is that of this test, which is alive, so 1.3.1 does not count as failed and is
  // started again.
  expect(start()).toBe('1.3.1');
});

test('a version that has started replaces the old one, and one that did not is not offered again', async () => {
  const installation = new Installation(root);
  mkdirSync(join(root, 'versions', '1.3.0'));
  installation.switchTo('1.3.0');
  expect(existsSync(join(root, 'previous'))).toBe(true);
  await installation.confirm('1.3.0');
  expect(readdirSync(root).sort()).toEqual(['current', 'versions']);
  expect(readdirSync(join(root, 'versions'))).toEqual(['1.3.0']);

  mkdirSync(join(root, 'versions', '1.4.0'));
  installation.switchTo('1.4.0');
  // The second argument names the version that failed: its folder goes, "current" points back to
  // 1.3.0, and 1.4.0 is refused from then on.
  await installation.confirm('1.3.0', '1.4.0');
  expect(readFileSync(join(root, 'current'), 'utf8')).toBe('1.3.0\n');
  expect(readdirSync(join(root, 'versions'))).toEqual(['1.3.0']);
  expect(installation.isRefused('1.4.0')).toBe(true);
});
