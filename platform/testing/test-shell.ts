/*
 * Stands in for the desktop in tests, keeping windows, hidden pages, sites and the menu in memory.
 * `invoke` hands a request to `messages`, which passes arguments and answer through the wire
 * format, so that both sides get what would come out at the other end. A window leaves
 * `openWindows` through its own `closed` event, while hidden pages and sites stay listed after
 * they end. Answers to dialogs must be in their lists before the application asks. The data folder
 * is a real one on disk, made together with the shell.
 */
import { mkdtempSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { RequestAnswer, RequestArguments, RequestName } from '../../common/contract';
import { encode, revive } from '../../common/wire-format';
import {
  type DesktopShell,
  type Display,
  type FolderDialog,
  JsonList,
  type MenuItem,
  type MessageBox,
  type MessageHandler,
  type Point,
  type SaveDialog,
  type ShellDesktop,
  type ShellDialogs,
  type ShellDisplays,
  type ShellMessages,
  type ShellProcess,
  type ShellWindows,
  type Unsubscribe,
} from '../desktop-shell';
import { nearestDisplay } from '../nearest-display';
import type { ShellSites } from '../shell-sites';
import { TestHiddenPage } from './test-hidden-page';
import { TestSite } from './test-site';
import { TestWindow } from './test-window';

/** The desktop in memory: what a test asked for happens at once, and what the application did is there to be read. */
export class TestShell implements DesktopShell {
  readonly process = new TestProcess();
  readonly messages = new TestMessages();
  readonly dialogs = new TestDialogs();
  readonly desktop = new TestDesktop();
  readonly displays = new TestDisplays();
  readonly openWindows: TestWindow[] = [];
  /** Every hidden page that was opened, oldest first. */
  readonly hiddenPages: TestHiddenPage[] = [];
  /** Every web site that was opened, oldest first. */
  readonly openSites: TestSite[] = [];
  menu: MenuItem[] = [];

  readonly windows: ShellWindows = {
    create: async (options) => {
      const window = new TestWindow(options);
      this.openWindows.push(window);
      // Listens before the caller gets the window, so that no close is missed. `indexOf` counts on
      // the window still being listed, which holds as `destroy` emits `closed` once.
      window.on('closed', () => {
        this.openWindows.splice(this.openWindows.indexOf(window), 1);
      });
      return window;
    },
    // A copy, so that a caller can close windows while it goes through them.
    all: () => [...this.openWindows],
    openHiddenPage: async (options) => {
      const page = new TestHiddenPage(options);
      this.hiddenPages.push(page);
      return page;
    },
  };

  readonly sites: ShellSites = {
    open: (options) => {
      const site = new TestSite(options);
      this.openSites.push(site);
      return site;
    },
  };

  setApplicationMenu(menu: MenuItem[]): void {
    this.menu = menu;
  }

  /** Makes a request as the window's page does; answer and failure come back as they reach the page. */
  async invoke<Name extends RequestName>(channel: Name, ...args: RequestArguments<Name>): Promise<RequestAnswer<Name>> {
    // The oldest open window asks. Without one, a window made for this request does, and it does
    // not appear in `openWindows`.
    const window = this.openWindows[0] ?? new TestWindow();
    return (await this.messages.request(window, channel, args)) as RequestAnswer<Name>;
  }
}

class TestMessages implements ShellMessages {
  readonly handlers = new Map<string, MessageHandler>();

  handle(channel: string, handler: MessageHandler): void {
    // One handler per channel: a second must wait until `removeHandler` has taken the first away.
    if (this.handlers.has(channel)) throw new Error(`"${channel}" has a handler already.`);
    this.handlers.set(channel, handler);
  }

  removeHandler(channel: string): void {
    this.handlers.delete(channel);
  }

  async request(window: TestWindow, channel: string, args: unknown[]): Promise<unknown> {
    const handler = this.handlers.get(channel);
    if (!handler) throw new Error(`No handler answers "${channel}".`);
    // What the handler throws reaches the caller as it is, without the wire format.
    const answer = await handler({ window }, ...(cross(args) as never[]));
    if (!(answer instanceof JsonList)) return cross(answer);
    const parts = await Promise.all(answer.parts);
    // Each part holds JSON text of its own, and arrays are joined one level deep: parts `[1,2]`
    // and `[3]` yield `[1,2,3]`. No marks come with the parts, so nothing is revived here.
    return parts.flatMap((part) => JSON.parse(Buffer.from(part).toString()));
  }
}

/**
 * The JSON text is parsed into new objects before `revive` applies the marks, so the receiver does
 * not work on the sender's own objects.
 */
function cross(value: unknown): unknown {
  const { json, marks } = encode(value);
  return revive(JSON.parse(json), marks);
}

class TestProcess implements ShellProcess {
  readonly engineName = 'Test engine';
  readonly engineVersion = '1.0';
  appVersion = '1.2.3';
  isPackaged = false;
  isReady = true;
  isQuitting = false;
  userDataFolder = mkdtempSync(join(tmpdir(), 'harbenlow-test-'));
  /** How the process ended, once its quit steps are done. */
  ended: 'quit' | 'relaunch' | undefined;
  /**
   * A set, so that a step registered twice runs once, and one unsubscribe removes it.
   */
  readonly #quitSteps = new Set<() => void | Promise<void>>();

  async whenReady(): Promise<void> {}

  async requestSingleInstanceLock(): Promise<boolean> {
    return true;
  }

  registerLinkScheme(): void {}

  /**
   * Returns without waiting for the steps. With a step registered, `ended` is still undefined
   * right after this call, so a test has to wait for it.
   */
  quit(): void {
    void this.#quit('quit');
  }

  relaunch(): void {
    void this.#quit('relaunch');
  }

  /**
   * Throws instead of returning, so that code behind the call does not run on and the test sees
   * the exit.
   */
  exit(code: number): void {
    throw new Error(`The process ended with code ${code}.`);
  }

  onWillQuit(step: () => void | Promise<void>): Unsubscribe {
    this.#quitSteps.add(step);
    return () => this.#quitSteps.delete(step);
  }

  onSecondInstance(): Unsubscribe {
    return () => undefined;
  }

  async #quit(how: 'quit' | 'relaunch'): Promise<void> {
    // The step registered last runs first, and each is awaited before the next. The copy keeps the
    // run unchanged when a step unsubscribes. If a step fails, the rest are skipped and `ended`
    // stays unset.
    for (const step of [...this.#quitSteps].reverse()) await step();
    this.ended = how;
  }
}

/** Answers each dialog with what the test put into its list, and fails on one that the test did not expect. */
class TestDialogs implements ShellDialogs {
  /**
   * Each list is used up from the front, one entry per dialog of its kind.
   */
  readonly folders: (string[] | undefined)[] = [];
  readonly savePaths: (string | undefined)[] = [];
  readonly buttons: number[] = [];
  /** Every dialog that was shown, with what it was asked to show. */
  readonly shown: (FolderDialog | SaveDialog | MessageBox)[] = [];

  async chooseFolders(options: FolderDialog): Promise<string[] | undefined> {
    return this.#answer(options, this.folders);
  }

  async chooseSavePath(options: SaveDialog): Promise<string | undefined> {
    return this.#answer(options, this.savePaths);
  }

  async showMessage(options: MessageBox): Promise<number> {
    return this.#answer(options, this.buttons);
  }

  async showError(title: string, message: string): Promise<void> {
    this.shown.push({ type: 'error', title, message });
  }

  #answer<Answer>(options: FolderDialog | SaveDialog | MessageBox, answers: Answer[]): Answer {
    // Noted before the check, so that an unexpected dialog can still be read in `shown`.
    this.shown.push(options);
    // The length decides, not the value, because undefined is a valid entry in `folders` and
    // `savePaths`.
    if (answers.length === 0) throw new Error(`The test has no answer for the dialog "${options.title ?? ''}".`);
    return answers.shift() as Answer;
  }
}

class TestDesktop implements ShellDesktop {
  readonly opened: string[] = [];
  readonly shownFiles: string[] = [];
  readonly notices: { title: string; body: string; onClick?: () => void }[] = [];

  async openExternal(url: string): Promise<void> {
    this.opened.push(url);
  }

  async showInFileManager(path: string): Promise<void> {
    this.shownFiles.push(path);
  }

  notify(notice: { title: string; body: string; onClick?: () => void }): void {
    this.notices.push(notice);
  }
}

class TestDisplays implements ShellDisplays {
  /**
   * A test may replace the list; the methods below read it anew at each call. The work area is 40
   * lower than the bounds, so code that confuses the two gives different results.
   */
  attached: Display[] = [
    {
      id: 1,
      bounds: { x: 0, y: 0, width: 1920, height: 1080 },
      workArea: { x: 0, y: 0, width: 1920, height: 1040 },
      scaleFactor: 1,
    },
  ];

  all = () => this.attached;
  primary = () => this.#found(this.attached[0]);

  /**
   * On a shared edge the display listed first wins: with a second one starting at x 1920, the
   * point x 1920 has distance 0 to both, and the sort keeps their order.
   */
  nearest = (point: Point) => this.#found(nearestDisplay(this.attached, point));

  #found(display: Display | undefined): Display {
    // With an empty list `primary` and `nearest` fail, while `all` just yields the empty list.
    if (!display) throw new Error('No display is attached.');
    return display;
  }
}
