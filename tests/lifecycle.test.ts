/*
 * Checks how the application starts, fails, recovers and ends, with real processes and signals.
 * The tests share one application and run in order: the second start and the crashes use the
 * running one, the kill replaces it with a new one on the same home, and the last test closes
 * that. Starts that are meant to fail or to be broken off are launched separately, so they leave
 * the shared one alone.
 */
import { execFileSync } from 'node:child_process';
import { existsSync, mkdirSync, mkdtempSync, readdirSync, readlinkSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { Application } from './application';
import { removeFolder } from './folders';

let application: Application;

beforeAll(async () => {
  application = await Application.start();
});

afterAll(() => application.stop());

/** Every process that belongs to this application: its browser's name its folder in their arguments. */
function processes(): string[] {
  // Lists the processes of the whole system with their full command lines; the filter on the home
  // folder then leaves those of this application.
  const all = execFileSync('ps', ['-eo', 'args'], { encoding: 'utf8' });
  return all.split('\n').filter((line) => line.includes(application.home));
}

test('a second start hands its link to the running application and ends', async () => {
  const page = await application.signUp();
  const second = await Application.launch({
    home: application.home,
    args: ['harbenlow://playlist/some-dj/summer-mix'],
  });
  // The second process has to end by itself with code 0, while the link opens in the page of the
  // first.
  expect(await second.ended).toBe(0);
  await page.waitForFunction(() => location.pathname === '/shared-playlist/some-dj/summer-mix');
});

test('a start that the user breaks off ends without a complaint', async () => {
  const start = await Application.launch();
  // Waiting for this line makes the signal arrive in the middle of the start, not before it or
  // after it.
  await start.logged('ServiceManager initialized');
  start.process.kill();
  expect(await start.ended).toBe(0);
});

test('a start that cannot open the library says so until it is read, and is no crash', async () => {
  const home = mkdtempSync(join(tmpdir(), 'harbenlow-home-'));
  const data = join(home, 'data');
  mkdirSync(data);
  // Plain text is no database, so opening the library must fail.
  writeFileSync(join(data, 'harbenlow.db'), 'no library');
  const start = await Application.launch({ home });
  await start.logged('Failed to initialize application');
  const page = await start.page();
  const dialog = await page.locator('dialog').waitHandle();
  const text = await dialog.evaluate((element) => element.textContent);
  for (const word of [join(data, 'harbenlow.db'), 'begins a new library', join(data, 'logs')])
    expect(text).toContain(word);
  // The window may be gone before it can confirm the click.
  await Promise.race([page.locator('dialog button').click(), start.ended]);
  // The code tells a failed start from one that the user broke off, which ends with 0. It leaves
  // exactly one diagnostics file and no crash report.
  expect(await start.ended).toBe(1);
  expect(readdirSync(join(data, 'diagnostics'))).toEqual([expect.stringMatching(/^uncaughtException-/)]);
  expect(existsSync(join(data, 'crash-report.json'))).toBe(false);
  await removeFolder(home);
});

test('a page that dies comes back, the second time after a word to the user, and its death is on record', async () => {
  const page = await application.page();
  const session = await page.createCDPSession();
  for (const isRelapse of [false, true]) {
    // Emptied in each round, so that lines from the start or from the first crash are not taken
    // for those of this one.
    application.log = '';
    // Not awaited, because a page that has crashed may never answer; a rejection is ignored.
    void session.send('Page.crash').catch(() => undefined);
    await application.logged('[RENDERER] render-process-gone');
    // The wait begins before the click, so that the signal is not missed and can also settle the
    // race below.
    const isBack = application.logged('Renderer signaled ready');
    // The page may be gone before it can confirm the click.
    if (isRelapse) await Promise.race([page.locator('dialog button').click(), isBack]);
    await isBack;
  }
  const [report] = readdirSync(join(application.home, 'data', 'diagnostics'));
  expect(report).toMatch(/^rendererCrash-/);
});

test('a killed application comes back with its user and its place, also when its browser hangs', async () => {
  const page = await application.page();
  // It fills the screen at first; this gives it a size of its own.
  await page.evaluate("RendererBridge.ipc.invoke('window:maximize')");
  const session = await page.createCDPSession();
  const { windowId } = await session.send('Browser.getWindowForTarget');
  const bounds = { left: 60, top: 40, width: 1000, height: 700 };
  await session.send('Browser.setWindowBounds', { windowId, bounds });
  // The bounds must be saved before the kill, since SIGKILL leaves the application no chance to
  // save them on its way out.
  await application.logged('Window state saved: 1000x700 at (60, 40)');
  // Chromium makes this lock a symbolic link to its host name and process id. From a target such
  // as `host-4711` the expression below takes 4711.
  const lock = readlinkSync(join(application.home, 'data', 'browser', 'SingletonLock'));
  // A stopped process still exists and holds its lock but answers nothing, which is how a hanging
  // browser looks to the next start.
  process.kill(Number(/\d+$/.exec(lock)), 'SIGSTOP');
  application.process.kill('SIGKILL');
  await application.ended;
  // Assigned to the shared variable, so that the next test and `afterAll` work with the new
  // process, not the dead one.
  application = await Application.start({ home: application.home });
  await application.logged('Renderer signaled ready');
  expect(processes().filter((line) => line.includes('--app='))).toHaveLength(1);
  const place = '[screenX, screenY, outerWidth, outerHeight]';
  expect(await (await application.page()).evaluate(place)).toEqual([60, 40, 1000, 700]);
});

test('closing the window ends every process, although the terminal is closed and a drive does not answer', async () => {
  const page = await application.page();
  // Whoever opens it waits for its other end, as for a drive that has gone.
  const song = join(application.home, 'song.mp3');
  execFileSync('mkfifo', [song]);
  await page.evaluate((path) => {
    // Not awaited, as no answer comes while the pipe has no writer. Encoding turns the slashes of
    // the path into `%2F`, which keeps it one segment of the address.
    void fetch(`${globalThis.harbenlowPageServer}/audio/${encodeURIComponent(path)}`);
  }, song);
  // With both pipes closed at this end, whatever the application still writes to them fails, as it
  // does after a terminal is gone.
  application.process.stdout?.destroy();
  application.process.stderr?.destroy();
  // With this option `close` does not wait until the page is gone, so the end of the process is
  // awaited separately.
  await page.close({ runBeforeUnload: true });
  await application.ended;
  // Child processes may outlive the main one for a moment, hence the polling.
  await expect.poll(processes).toEqual([]);
});
