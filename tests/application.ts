import { type ChildProcess, spawn } from 'node:child_process';
import { randomInt } from 'node:crypto';
import { mkdtempSync } from 'node:fs';
import { createServer } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import puppeteer, { type Browser, type ConnectOptions, type Page } from 'puppeteer-core';
import type { RequestAnswer, RequestArguments, RequestName } from '../common/contract';
import { builtFile } from '../main/built-file';
import { openVirtualDisplay } from '../tools/virtual-display.mjs';
import { removeFolder } from './folders';

/** Logged when the window can be used. */
export const READY = 'Application initialization complete and ready!';
/** On a busy computer, some answers of the application take half a minute. */
const PATIENCE = 60_000;

/** Each test file has its own: a window that another one covers stops drawing, and clicks in it would wait for ever. */
let display: Promise<string | undefined> | undefined;

export interface StartOptions {
  /** The home of an earlier start, to find its library and its user again. */
  home?: string;
  args?: string[];
  environment?: Record<string, string>;
  /** To follow the page's requests. Every answer of the main process then comes here too, and arrives a second late. */
  networkEnabled?: boolean;
}

/**
 * The real application, driven through its window. It has a home of its own, so that it meets no other run and none of
 * the user's files. Start it as seldom as you can: once a file, in `beforeAll`.
 */
export class Application {
  /** Everything that the main process has logged. */
  log = '';
  /** The code with which the main process ended. */
  readonly ended: Promise<number | null>;
  private browser: Browser | undefined;

  private constructor(
    readonly home: string,
    private readonly isOwnHome: boolean,
    readonly process: ChildProcess,
    private readonly connection: ConnectOptions,
  ) {
    process.stdout?.on('data', (text) => {
      this.log += text;
    });
    process.stderr?.on('data', (text) => {
      this.log += text;
    });
    this.ended = new Promise((resolve) => {
      process.once('exit', resolve);
    });
  }

  /** Starts the application and waits until its window can be used. */
  static async start(options?: StartOptions): Promise<Application> {
    const application = await Application.launch(options);
    await application.logged(READY);
    return application;
  }

  /** Only starts the process, as for a second one that ends by itself. */
  static async launch(options: StartOptions = {}): Promise<Application> {
    const { home = newHome(), args = [], environment = {}, networkEnabled = false } = options;
    const port = await freePort();
    if (process.platform === 'linux') display ??= openVirtualDisplay();
    const child = spawn(process.execPath, [builtFile('entry.js'), ...args], {
      stdio: ['ignore', 'pipe', 'pipe'],
      env: {
        ...process.env,
        DISPLAY: (await display) ?? process.env.DISPLAY,
        HOME: home,
        // These would lead out of that home.
        XDG_CONFIG_HOME: undefined,
        XDG_DATA_HOME: undefined,
        HARBENLOW_USER_DATA: join(home, 'data'),
        HARBENLOW_WINDOW_PORT: String(port),
        HARBENLOW_WINDOW_DIALOGS: '1',
        // Nothing is read from the drives of whoever runs the tests, nor written to them.
        HARBENLOW_MOUNT_FOLDER: join(home, 'drives'),
        ...environment,
      },
    });
    const browserURL = `http://127.0.0.1:${port}`;
    return new Application(home, !options.home, child, { browserURL, networkEnabled, defaultViewport: null });
  }

  /** Waits until the log holds a text. */
  async logged(text: string, patience = PATIENCE): Promise<void> {
    let hasEnded = false;
    void this.ended.then(() => {
      hasEnded = true;
    });
    for (const limit = Date.now() + patience; !this.log.includes(text); await pause(50)) {
      if (hasEnded || Date.now() > limit)
        throw new Error(`The application did not log "${text}":\n${this.latestLines()}`);
    }
  }

  /** Without the places in the code: vitest would look each of them up in the source map, which takes it minutes. */
  private latestLines(): string {
    const lines = this.log.split('\n').filter((line) => !/^\s+at /.test(line));
    return lines.slice(-50).join('\n');
  }

  /** The window's page, to click and type in as a user does. */
  async page(): Promise<Page> {
    this.browser ??= await puppeteer.connect(this.connection);
    const [page] = await this.browser.pages();
    if (!page) throw new Error('The application has no window.');
    page.setDefaultTimeout(PATIENCE);
    return page;
  }

  /** Makes an account on this computer through the window, and waits until the library can be used. */
  async signUp(): Promise<Page> {
    const page = await this.page();
    const fields = { firstname: 'Kim', lastname: 'Miller', email: 'kim@example.com', password: 'Turntables!1210' };
    for (const [name, value] of Object.entries(fields)) await page.locator(`input[name="${name}"]`).fill(value);
    await page.locator('button[type="submit"]').click();
    await this.logged('Renderer signaled ready');
    return page;
  }

  /** Waits until the start-up has ended, and the user can reach the library. */
  async prepared(): Promise<void> {
    await this.logged('Startup pipeline complete');
    await untilUncovered(await this.page());
  }

  /** Asks the main process as the window's screens do. */
  async ask<Name extends RequestName>(channel: Name, ...args: RequestArguments<Name>): Promise<RequestAnswer<Name>> {
    const page = await this.page();
    const invoke = (name: string, values: unknown[]) => {
      const ipc = globalThis.RendererBridge?.ipc as { invoke(name: string, ...values: unknown[]): unknown } | undefined;
      return ipc?.invoke(name, ...values);
    };
    return (await page.evaluate(invoke, channel, args)) as RequestAnswer<Name>;
  }

  /** Ends the application as its user does. A home that it was given stays. */
  async stop(): Promise<void> {
    await this.browser?.disconnect();
    this.process.kill();
    await this.ended;
    if (this.isOwnHome) await removeFolder(this.home);
  }
}

/** While the window gets ready, also after its page was loaded anew, what covers it takes every click and key. */
export async function untilUncovered(page: Page): Promise<void> {
  await page.waitForSelector('#root:not([inert]) > *');
}

export function newHome(): string {
  return mkdtempSync(join(tmpdir(), 'harbenlow-home-'));
}

/** A port that nobody listens on, below those that the system hands out: it would give this one away meanwhile. */
export function freePort(): Promise<number> {
  const port = randomInt(20_000, 32_000);
  return new Promise((resolve) => {
    const server = createServer().once('error', () => resolve(freePort()));
    server.listen(port, '127.0.0.1', () => server.close(() => resolve(port)));
  });
}

const pause = (time: number) => new Promise((resolve) => setTimeout(resolve, time));
