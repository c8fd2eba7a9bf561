import { spawn } from 'node:child_process';
import { homedir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import type { ShellProcess, ShellWindow, Unsubscribe } from '../desktop-shell';
import { endProcess } from './end-process';
import { findBrowser } from './find-browser';
import { registerLinkScheme } from './link-scheme';
import { SingleInstance } from './single-instance';

/** The quit steps may take this long, since some save the user's files. Then the process ends all the same. */
const QUIT_LIMIT_MS = 30_000;

type QuitStep = () => void | Promise<void>;
type StartListener = (commandLine: string[]) => void;

export interface ProcessOptions {
  appName: string;
  appVersion: string;
  isPackaged: boolean;
  /** The program that starts a release. Its place stays the same when the version changes. */
  launcher?: string;
  /** The picture of a release in the system's menu. */
  icon?: string;
}

export class ChromiumProcess implements ShellProcess {
  /** Known in full when the first window has opened. */
  engineName = 'Chromium';
  engineVersion = '';
  readonly appVersion: string;
  readonly isPackaged: boolean;
  readonly isReady = true;
  isQuitting = false;
  userDataFolder: string;
  readonly #quitSteps = new Set<QuitStep>();
  readonly #startListeners = new Set<StartListener>();
  #instance: SingleInstance | undefined;
  /** What starts the application anew. */
  readonly #command: [string, ...string[]];
  readonly #icon: string | undefined;
  readonly #openWindows: () => ShellWindow[];
  /** The browsers of closed windows may still be writing their files. */
  readonly #browsersEnded: () => Promise<unknown>;

  constructor(
    { appName, appVersion, isPackaged, launcher, icon }: ProcessOptions,
    openWindows: () => ShellWindow[],
    browsersEnded: () => Promise<unknown>,
  ) {
    this.#openWindows = openWindows;
    this.#browsersEnded = browsersEnded;
    this.appVersion = appVersion;
    this.#icon = icon;
    this.isPackaged = isPackaged;
    this.#command = launcher ? [launcher] : [process.execPath, ...process.execArgv, process.argv[1] ?? ''];
    this.userDataFolder = join(settingsFolder(), appName);
    for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const)
      process.on(signal, () => void this.#quit(() => undefined, true));
  }

  /** Fails where no browser is installed that could show a window. */
  async whenReady(): Promise<void> {
    findBrowser();
  }

  async requestSingleInstanceLock(): Promise<boolean> {
    this.#instance = new SingleInstance(this.userDataFolder, (commandLine) => {
      if (this.isQuitting) return false;
      for (const listener of this.#startListeners) listener(commandLine);
      return true;
    });
    return this.#instance.request(process.argv);
  }

  registerLinkScheme(scheme: string): void {
    registerLinkScheme(scheme, this.#command, this.#icon).catch((error) =>
      console.warn(`No ${scheme}: links from outside:`, error),
    );
  }

  quit(): void {
    void this.#quit(() => undefined);
  }

  relaunch(): void {
    void this.#quit(() => {
      const [program, ...args] = this.#command;
      // Windows starts a script only through its shell, which would end the path at the first blank.
      const isScript = program.endsWith('.cmd');
      const command = isScript ? `"${program}"` : program;
      spawn(command, args, { detached: true, stdio: 'ignore', shell: isScript, windowsHide: isScript }).unref();
    }, true);
  }

  exit(code: number): void {
    void endProcess(code);
  }

  async #quit(lastStep: () => void, isForced = false): Promise<void> {
    if (this.isQuitting) return;
    this.isQuitting = true;
    for (const window of this.#openWindows()) {
      await window.close();
      if (isForced) await window.destroy();
    }
    if (this.#openWindows().length > 0) {
      this.isQuitting = false;
      return;
    }
    const areStepsDone = await Promise.race([runSteps(this.#quitSteps), pause(QUIT_LIMIT_MS, false)]);
    await this.#browsersEnded();
    this.#instance?.release();
    lastStep();
    await endProcess(undefined, !areStepsDone);
  }

  onWillQuit(step: QuitStep): Unsubscribe {
    this.#quitSteps.add(step);
    return () => this.#quitSteps.delete(step);
  }

  onSecondInstance(listener: StartListener): Unsubscribe {
    this.#startListeners.add(listener);
    return () => this.#startListeners.delete(listener);
  }
}

/** Begins with the step added last. False when one has failed: it may have left something that holds up the exit. */
async function runSteps(steps: Iterable<QuitStep>): Promise<boolean> {
  let areDone = true;
  for (const step of [...steps].reverse()) {
    try {
      await step();
    } catch (error) {
      areDone = false;
      console.error('A step at the end of the application failed:', error);
    }
  }
  return areDone;
}

/** Where this system's programs keep what they hold for a user. */
function settingsFolder(): string {
  const { APPDATA, XDG_CONFIG_HOME } = process.env;
  if (process.platform === 'win32' && APPDATA) return APPDATA;
  if (process.platform === 'darwin') return join(homedir(), 'Library', 'Application Support');
  return XDG_CONFIG_HOME || join(homedir(), '.config');
}
