import { type ChildProcess, spawn } from 'node:child_process';
import type { Readable, Writable } from 'node:stream';
import { setTimeout as pause } from 'node:timers/promises';
import { type CDPSession, Connection, type Protocol } from 'puppeteer-core';
import { BrowserPipe } from './browser-pipe';
import { findBrowser } from './find-browser';
import { WINDOW_CLASS } from './link-scheme';
import { releaseProfile } from './profile-lock';

/** How long a browser may take to write its files and end by itself: what its pages stored last is lost with a kill. */
const END_LIMIT_MS = 15_000;
const HANDOVER_LIMIT_MS = 10_000;
/** With these a browser ends when another one holds its profile: that one took over, or would not. */
const PROFILE_IN_USE = [0, 21];

interface BrowserLaunch {
  profileFolder: string;
  /** Called when nobody else holds the profile. */
  prepareProfile(profileFolder: string): void;
  switches: string[];
}

interface BrowserWindow {
  browser: BrowserProcess;
  targetId: string;
  /** A session with the window's page. */
  page: CDPSession;
}

/** One process of an installed browser, steered over a pipe. */
export class BrowserProcess {
  /** Done when the process is gone. */
  readonly ended: Promise<void>;
  readonly #child: ChildProcess;

  private constructor(
    child: ChildProcess,
    /** Speaks to the browser itself, not to a page. */
    readonly connection: Connection,
  ) {
    this.#child = child;
    this.ended = new Promise((resolve) => {
      child.once('exit', () => resolve());
      child.once('error', () => resolve());
    });
  }

  /** Starts a browser for one application window, which a switch names, and attaches to the window's page. */
  static openWindow(launch: BrowserLaunch): Promise<BrowserWindow> {
    return BrowserProcess.start(launch, (browser) => browser.#attachToWindow());
  }

  /**
   * Starts a browser and yields what `meet` finds in it, which is nothing when the browser ends meanwhile. While the
   * browser of an earlier start is still ending, a new one ends at once. Then the next try follows, as it does once after
   * any other failure.
   */
  static async start<Found>(
    launch: BrowserLaunch,
    meet: (browser: BrowserProcess) => Promise<Found | undefined>,
  ): Promise<Found> {
    let failures = 0;
    for (const limit = Date.now() + HANDOVER_LIMIT_MS; ; await pause(300)) {
      const browser = await BrowserProcess.#launch(launch);
      const found = await meet(browser);
      if (found) return found;
      const { exitCode, signalCode } = browser.#child;
      const isInUse = PROFILE_IN_USE.includes(exitCode ?? -1) && Date.now() < limit;
      if (!isInUse && ++failures === 2)
        throw new Error(`The browser ended before it showed a window (${signalCode ?? `exit code ${exitCode}`}).`);
    }
  }

  static async #launch({ profileFolder, prepareProfile, switches }: BrowserLaunch): Promise<BrowserProcess> {
    // Waits only when it has to: during the start-up, the library would take this thread in the meantime.
    const release = releaseProfile(profileFolder);
    if (release) await release;
    prepareProfile(profileFolder);
    const args = [
      `--user-data-dir=${profileFolder}`,
      // The browser ends by itself when this process is gone and the pipe with it.
      '--remote-debugging-pipe',
      `--class=${WINDOW_CLASS}`,
      '--no-first-run',
      '--no-default-browser-check',
      ...(process.getuid?.() === 0 ? ['--no-sandbox'] : []),
      // Started by an administrator, it would start itself anew without their rights, and without the pipe.
      ...(process.platform === 'win32' ? ['--do-not-de-elevate'] : []),
      ...switches,
    ];
    const child = spawn(findBrowser(), args, {
      stdio: ['ignore', 'ignore', 'ignore', 'pipe', 'pipe'],
      detached: true,
      env: environmentFor(profileFolder),
    });
    const [, , , toBrowser, fromBrowser] = child.stdio;
    const pipe = new BrowserPipe(toBrowser as Writable, fromBrowser as Readable);
    // Nothing here has a time limit: a dialog may stand open for as long as the user likes.
    return new BrowserProcess(child, new Connection('', pipe, 0, 0));
  }

  /** Undefined when the browser ends before its window is there. */
  async #attachToWindow(): Promise<BrowserWindow | undefined> {
    const found = new Promise<Protocol.Target.TargetInfo>((resolve) => {
      this.connection.on('Target.targetCreated', ({ targetInfo }) => {
        if (targetInfo.type === 'page') resolve(targetInfo);
      });
    });
    // It fails only when the browser ends, which is noticed below.
    this.connection.send('Target.setDiscoverTargets', { discover: true }).catch(() => undefined);
    const target = await Promise.race([found, this.ended]);
    if (!target) return undefined;
    return { browser: this, targetId: target.targetId, page: await this.connection.createSession(target) };
  }

  async end(limitMs = END_LIMIT_MS): Promise<void> {
    const limit = setTimeout(() => this.#child.kill('SIGKILL'), limitMs);
    // It may have begun to end by itself, with its last window.
    await this.connection.send('Browser.close').catch(() => undefined);
    await this.ended;
    clearTimeout(limit);
  }
}

/**
 * On Linux the engine reads the names of folders as the locale says. In one without UTF-8 it would not find its own
 * storage below a home with an accent in its name, and the page would stay empty.
 */
function environmentFor(folder: string): NodeJS.ProcessEnv {
  if (process.platform !== 'linux' || /^[ -~]*$/.test(folder)) return process.env;
  const { LC_ALL, ...others } = process.env;
  return { ...others, ...(LC_ALL && { LANG: LC_ALL }), LC_CTYPE: 'C.UTF-8' };
}
