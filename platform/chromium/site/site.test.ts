/*
 * Drives a real browser, out of sight and in a window, against a pool site that the tests start
 * themselves. All tests share one site and one profile folder, so cookies and files of an earlier
 * test are still there in a later one unless it removes them. Before each test the window is
 * closed and the main view stands on the home page. What a test changes on the pool, such as
 * `trouble`, is not reset there, so the test has to put it back itself.
 */
import { spawn } from 'node:child_process';
import { mkdtempSync, readdirSync, readFileSync, readlinkSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { delimiter, join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import { afterAll, beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { removeFolder } from '../../../tests/folders';
import { MEMBER, PoolSite } from '../../../tests/pool-site/pool-site';
import { openVirtualDisplay } from '../../../tools/virtual-display.mjs';
import { type Site, type SiteRefusal, SiteShownError } from '../../shell-sites';
import { findBrowser } from '../find-browser';
import { ChromiumSites } from './sites';

let folder: string;
let pool: PoolSite;
let site: Site;
const refusals: SiteRefusal[] = [];

beforeAll(async () => {
  // Set before any browser starts, because a child process takes over the environment as it is at
  // its start.
  if (process.platform === 'linux') vi.stubEnv('DISPLAY', await openVirtualDisplay());
  folder = mkdtempSync(join(tmpdir(), 'harbenlow-site-'));
  pool = await PoolSite.start();
  const sites = new ChromiumSites({ userAgent: () => 'Mozilla/5.0 Chrome/156.0.0.0', switches: pool.browserSwitches });
  // Hosts are compared by their ending. The pool's `cratebase` address falls outside, which the
  // tests of refusals and cookies rely on.
  const mayVisit = (url: string) => new URL(url).hostname.endsWith('spinvault.test');
  site = sites.open({ profileFolder: join(folder, 'profile'), mayVisit });
  site.on('refuse', (refusal) => refusals.push(refusal));
});
afterAll(async () => {
  // The browser goes first: it still works in the folder that is removed last.
  await site.end();
  await pool.stop();
  await removeFolder(folder);
});
beforeEach(async () => {
  // Emptied in place, since the listener holds on to this very array.
  refusals.length = 0;
  // Closing a window ends its browser, so the load below then starts a new one out of sight.
  await site.hide();
  await site.view.load(pool.address());
});

const place = { x: 380, y: 0, width: 900, height: 700 };
/**
 * Works without a page too: after its browser has ended, the view first loads its last address
 * again and then runs the script there.
 */
const isSignedIn = () => site.view.runScript('document.body.innerText.includes("Log out")');

async function signIn(): Promise<void> {
  await site.view.load(`${pool.address()}login`);
  // `JSON.stringify` makes quoted script literals of the values. The click only starts the way to
  // the next page, hence the wait after it.
  await site.view.runScript(`
    document.querySelector('[name=email]').value = ${JSON.stringify(MEMBER.email)};
    document.querySelector('[name=password]').value = ${JSON.stringify(MEMBER.password)};
    document.querySelector('.card button').click()`);
  await site.view.whenLoaded();
}

it('keeps a sign-in whose cookie ends with the session, through every change of its browser', async () => {
  const posts: (string | undefined)[] = [];
  const unsubscribe = site.on('request', async ({ method, readBody }) => {
    if (method === 'POST') posts.push(await readBody());
  });
  await signIn();
  unsubscribe();
  expect(posts.map((post) => new URLSearchParams(post).get('email'))).toEqual([MEMBER.email]);
  expect(await isSignedIn()).toBe(true);

  // From here the browser is replaced three times: by a new one out of sight, by one with a
  // window, and by one out of sight again. Only the profile folder links them, so the sign-in has
  // to survive in there.
  await site.end();
  expect(site.view.url).toBeUndefined();
  expect(await isSignedIn()).toBe(true);
  await site.show({ home: pool.address(), place });
  expect(await isSignedIn()).toBe(true);
  await site.hide();
  expect(await isSignedIn()).toBe(true);

  expect((await site.visitorHeaders(pool.address())).Cookie).toMatch(/^session=/);
  expect((await site.visitorHeaders(pool.address('cratebase'))).Cookie).toBeUndefined();
  // Deletes the profile. The question after it starts a browser on an empty one.
  await site.forget();
  expect(await site.hasCookies()).toBe(false);
});

it('counts as on its way to a page as soon as its window opens', async () => {
  // Deliberately not awaited. `show` sets its state before it first waits, so the call on the next
  // line already meets a site that is opening its window.
  const isShown = site.show({ home: pool.address(), place });
  await site.view.whenLoaded();
  expect(site.view.url).toBe(pool.address());
  await isShown;
});

it('stops the work out of sight when its window opens, and tells when the user closes that', async () => {
  const view = site.openView();
  await view.load(pool.address());
  // Neither the two scripts nor the download would ever end by themselves; only the opening window
  // can end them.
  const works = [site.view, view].map((worker) => worker.runScript('new Promise(() => {})'));
  works.push(site.download(async () => {}, { folder }));
  // Collected before the window opens, so that no rejection is left without a handler in the
  // meantime.
  const ends = Promise.allSettled(works);
  const isClosed = new Promise<void>((resolve) => void site.on('window-closed', resolve));
  await site.show({ home: pool.address(), place });
  for (const end of await ends) expect(end).toMatchObject({ reason: expect.any(SiteShownError) });
  // A new job of a second view is refused while the window is open; only `site.view` may work
  // then.
  await expect(view.load(pool.address())).rejects.toThrow(SiteShownError);

  // The script closes the page it runs in, so its own result does not matter.
  void site.view.runScript('window.close()').catch(() => undefined);
  await isClosed;
  expect(site.isShown).toBe(false);
  await view.load(pool.address());
});

it.skipIf(process.platform === 'win32')('tells that its window has gone when its browser crashes', async () => {
  await site.show({ home: pool.address(), place });
  const isClosed = new Promise<void>((resolve) => void site.on('window-closed', resolve));
  // Chromium's lock is a link that names its host and process. The last part counts, as a host
  // name may contain hyphens itself: `my-host-4211` gives 4211.
  const owner = readlinkSync(join(folder, 'profile', 'SingletonLock'));
  // A killed browser cannot report a closed window. The site has to conclude it from the end of
  // the process.
  process.kill(Number(owner.split('-').at(-1)), 'SIGKILL');
  await isClosed;
  expect(site.isShown).toBe(false);
  await site.view.load(pool.address());
});

it('waits in vain for no picture of a page that has drawn nothing', async () => {
  await site.show({ home: pool.address(), place });
  pool.trouble = 'broken';
  await site.view.load(`${pool.address()}?half`);
  await expect(site.view.capturePage({ maxWidth: 1000 })).rejects.toThrow('drawn nothing');
  pool.trouble = undefined;
  await site.view.load(pool.address());
  expect((await site.view.capturePage({ maxWidth: 1000 })).length).toBeGreaterThan(1000);
});

it('leaves no work behind that was just about to begin', async () => {
  const ends: Promise<unknown>[] = [];
  // Twelve starts, 10 ms apart, so that the window opens while the views are at different stages
  // of their loading.
  for (let view = 0; view < 12; view++) {
    ends.push(site.openView().load(pool.address()));
    await pause(10);
  }
  const isOver = Promise.allSettled(ends);
  await site.show({ home: pool.address(), place });
  const failures = (await isOver).filter(({ status }) => status === 'rejected');
  // Early loads may well finish. At least one must be caught, and each one caught must fail with
  // the same error, wherever it was stopped.
  expect(failures).not.toHaveLength(0);
  for (const failure of failures) expect(failure).toMatchObject({ reason: expect.any(SiteShownError) });
});

it('keeps its pages within the site', async () => {
  const elsewhere = pool.address('cratebase');
  await site.view.runScript(`location.href = ${JSON.stringify(elsewhere)}`);
  // The refusal comes as an event of its own, perhaps after the script has returned, hence the
  // polling.
  await expect.poll(() => refusals).toEqual([{ url: elsewhere, by: 'link', isShown: false }]);
  await site.view.runScript(`void open(${JSON.stringify(elsewhere)})`);
  await expect.poll(() => refusals).toHaveLength(2);
  expect(refusals[1]).toEqual({ url: elsewhere, by: 'new window', isShown: false });
  expect(site.view.url).toBe(pool.address());
  // The page staying put is not enough: the request must not even have reached the other host.
  expect(pool.requests.filter((request) => request.includes('cratebase'))).toEqual([]);
});

it('lets no page hold up the work', async () => {
  await site.view.runScript('alert("Welcome!")');
  expect(await site.view.runScript('Notification.requestPermission()')).toBe('denied');
  // One script never yields, the other yields but never settles. Both must end soon after the 300
  // ms of their signal, and the view then drops its page, so its address is undefined.
  for (const script of ['for (;;);', 'new Promise(() => {})']) {
    const start = Date.now();
    await expect(site.view.runScript(script, AbortSignal.timeout(300))).rejects.toThrow('timeout');
    expect(Date.now() - start).toBeLessThan(3000);
    expect(site.view.url).toBeUndefined();
    // It comes back to where it stood.
    expect(await site.view.runScript('location.href')).toBe(pool.address());
  }
  // The page leaves before the promise settles, and no signal would end the wait. The call must
  // fail rather than hang.
  await expect(
    site.view.runScript('new Promise(() => setTimeout(() => { location.href = "/search" }))'),
  ).rejects.toThrow();
  pool.trouble = 'slow';
  await expect(site.view.load(`${pool.address()}search`, AbortSignal.timeout(300))).rejects.toThrow('timeout');
  pool.trouble = undefined;
  await site.view.load(pool.address());
});

it('takes a file only when one is awaited', async () => {
  await signIn();
  await site.view.load(`${pool.address()}search?q=night+line+12`);
  // The links may appear only after the page has loaded, so the script looks for one on every
  // frame before it clicks.
  const click = () =>
    site.view.runScript(`(async () => {
      while (!document.querySelector('a.download')) await new Promise(requestAnimationFrame);
      document.querySelector('a.download').click();
    })()`);
  const files = join(folder, 'files');
  // Nobody awaits this file. The pause gives it time to arrive, and the count at the end of the
  // test would show it.
  await click();
  await pause(500);
  const progress = vi.fn();
  const { path, offeredName } = await site.download(click, { folder: files, onProgress: progress });
  expect(offeredName).toBe('Metro Echo - Night Line 12 (Clean).mp3');
  const { length } = readFileSync(path);
  expect(progress).toHaveBeenLastCalledWith({ received: length, total: length });
  // The same file by other ways: from a window opened by script, from a link with a target of its
  // own, and with the pool keeping its files elsewhere.
  const openWindow = () => site.view.runScript('void open(document.querySelector("a.download").href)');
  expect(await site.download(openWindow, { folder: files })).toMatchObject({ offeredName });
  // Such a window has a process of its own.
  await site.view.runScript('for (const link of document.querySelectorAll("a.download")) link.target = "_blank"');
  expect(await site.download(click, { folder: files })).toMatchObject({ offeredName });
  pool.keepsFilesElsewhere = true;
  expect(await site.download(click, { folder: files })).toMatchObject({ offeredName });
  pool.keepsFilesElsewhere = false;

  pool.trouble = 'slow';
  await expect(site.download(click, { folder: files, signal: AbortSignal.timeout(300) })).rejects.toThrow('timeout');
  pool.trouble = undefined;
  // Four downloads were awaited and finished. Neither the click without a taker nor the one that
  // timed out may leave anything behind.
  expect(readdirSync(files)).toHaveLength(4);
});

it('is shown also when the browser fails at its first start', async () => {
  const browser = join(folder, 'failing browser');
  // The first run leaves a marker file and fails; later runs find the marker and go on to the real
  // browser with the same arguments.
  const failure = `[ -e '${folder}/failed' ] || { touch '${folder}/failed'; exit 1; }`;
  writeFileSync(browser, `#!/bin/sh\n${failure}\nexec '${findBrowser()}' "$@"\n`, { mode: 0o755 });
  vi.stubEnv('HARBENLOW_BROWSER', browser);
  await site.show({ home: pool.address(), place });
  expect(site.isShown).toBe(true);
  expect(readdirSync(folder)).toContain('failed');
  await site.hide();
  vi.stubEnv('HARBENLOW_BROWSER', undefined);
});

it('hands links of other programs, which macOS opens here, to the browser of the user', async () => {
  const { platform } = process;
  // Looked up while `process.platform` still tells the truth.
  const browser = findBrowser();
  // Takes the place of the system's `open` and writes down its arguments. Its folder comes first
  // in `PATH`, so it is found before any other.
  writeFileSync(join(folder, 'open'), `#!/bin/sh\necho "$@" > '${folder}/opened'\n`, { mode: 0o755 });
  vi.stubEnv('PATH', folder + delimiter + process.env.PATH);
  vi.stubEnv('HARBENLOW_BROWSER', browser);
  Object.defineProperty(process, 'platform', { value: 'darwin' });
  try {
    await site.show({ home: pool.address(), place });
    // Chromium refuses to run as root with its sandbox on, as in many containers.
    const rights = process.getuid?.() === 0 ? ['--no-sandbox'] : [];
    // A second start on a profile in use hands its address to the running browser and ends. That
    // is how a link from another program arrives.
    spawn(browser, [...rights, `--user-data-dir=${join(folder, 'profile')}`, 'https://mail.example/'], {
      stdio: 'ignore',
    });
    const opened = () => readFileSync(join(folder, 'opened'), 'utf8');
    await expect.poll(opened).toBe(`-na ${browser} --args https://mail.example/\n`);
  } finally {
    // Put back even after a failure, since the hooks that follow depend on the platform as well.
    Object.defineProperty(process, 'platform', { value: platform });
  }
});
