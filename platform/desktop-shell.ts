import type { ChannelName, UnlistedChannelName } from '../common/channels';
import type { Wording } from '../common/shell-texts';
import type { ShellSites } from './shell-sites';

/**
 * What the application asks of the desktop it runs on, in the application's own words. `chromium/` does it with an
 * installed browser, `testing/` in memory. Nothing outside this folder knows which of the two is at work.
 */
export interface DesktopShell {
  readonly process: ShellProcess;
  readonly windows: ShellWindows;
  readonly messages: ShellMessages;
  readonly displays: ShellDisplays;
  readonly dialogs: ShellDialogs;
  readonly desktop: ShellDesktop;
  readonly sites: ShellSites;
  setApplicationMenu(menu: MenuItem[]): void;
}

export type Unsubscribe = () => void;

export interface ShellProcess {
  /** The shell's own name and version, as the About box shows them. */
  readonly engineName: string;
  readonly engineVersion: string;
  readonly appVersion: string;
  readonly isPackaged: boolean;
  readonly isReady: boolean;
  /** The application is quitting: its windows close and its services stop. */
  readonly isQuitting: boolean;
  /** Everything the application keeps for this user lies below this folder. */
  userDataFolder: string;

  whenReady(): Promise<void>;
  /** False when another process holds the lock of this data folder; that process has then received our arguments. */
  requestSingleInstanceLock(): Promise<boolean>;
  /** Makes the application the system's handler of `<scheme>:` links. */
  registerLinkScheme(scheme: string): void;

  /**
   * Asks the windows to close, which may refuse, then runs the quit steps and ends the process. They are not asked when the
   * system ends the application, or when it starts again.
   */
  quit(): void;
  /** Quits, then starts the application again. */
  relaunch(): void;
  /** Ends the process without any step. */
  exit(code: number): void;

  /**
   * Adds a quit step, which runs before those that were there. The process ends only when all are done, or when the
   * shell's limit has passed.
   */
  onWillQuit(step: () => void | Promise<void>): Unsubscribe;
  /** The application was started again while it runs: by the user, or by the system with a link for it. */
  onSecondInstance(listener: (commandLine: string[]) => void): Unsubscribe;
}

export interface Point {
  x: number;
  y: number;
}

export interface Rectangle extends Point {
  width: number;
  height: number;
}

export interface WindowOptions {
  /** Left out: centred on the primary display. */
  x?: number;
  y?: number;
  width: number;
  height: number;
  show?: boolean;
  backgroundColor?: string;
  title?: string;
  /** A page file that the window shows from its first moment until an address is loaded. */
  firstPage?: string;
}

export interface ShellWindows {
  create(options: WindowOptions): Promise<ShellWindow>;
  /** The windows that are open, oldest first. */
  all(): ShellWindow[];
  /** Fails while no window is open. */
  openHiddenPage(options: HiddenPageOptions): Promise<HiddenPage>;
}

export interface HiddenPageOptions {
  /** Where `index.html` lies with its scripts, and `bridge.js`, which runs before them. */
  folder: string;
  onMessage(channel: string, payload: unknown): void;
  /** The page was closed, also with the last window, or it has died. */
  onGone(hasCrashed: boolean): void;
}

/**
 * A page that is never shown, for work that would hold up the window. It has a process of its own and reaches nothing of
 * the application: it hears what is sent to it, answers, and fetches what it is offered.
 */
export interface HiddenPage {
  send(channel: string, payload: unknown): void;
  /** An address at which the page can fetch the answer, once. */
  offer(answer: (request: Request) => Response | Promise<Response>): string;
  close(): Promise<void>;
}

export interface WindowEvents {
  /** The first page is painted. */
  'ready-to-show': [];
  resize: [];
  move: [];
  maximize: [];
  unmaximize: [];
  'enter-full-screen': [];
  'leave-full-screen': [];
  /** Asked before the window closes. `refuse()` keeps it open. */
  close: [request: { refuse(): void }];
  closed: [];
  /** The main frame leaves its document for this address; frames and jumps within the page do not count. */
  navigate: [url: string];
  'page-gone': [details: { reason: string; exitCode: number }];
  console: [line: ConsoleLine];
}

export interface ConsoleLine {
  level: 'debug' | 'info' | 'warn' | 'error';
  text: string;
  source?: string;
  line?: number;
}

export interface ShellWindow {
  readonly id: number;
  readonly title: string;
  readonly url: string;
  readonly isDestroyed: boolean;
  readonly isVisible: boolean;
  readonly isMinimized: boolean;
  readonly isMaximized: boolean;
  readonly isFullScreen: boolean;
  /** The place on the screen, known without asking the engine. */
  readonly bounds: Rectangle;

  on<Name extends keyof WindowEvents>(event: Name, listener: (...details: WindowEvents[Name]) => void): Unsubscribe;
  once<Name extends keyof WindowEvents>(event: Name, listener: (...details: WindowEvents[Name]) => void): Unsubscribe;

  load(url: string): Promise<void>;
  reload(): Promise<void>;
  send(channel: ChannelName | UnlistedChannelName, ...payload: unknown[]): void;

  show(): Promise<void>;
  focus(): Promise<void>;
  minimize(): Promise<void>;
  maximize(): Promise<void>;
  /** Back to its own size and place, from minimised, maximised or full screen. */
  restore(): Promise<void>;
  setFullScreen(fullScreen: boolean): Promise<void>;
  setBounds(bounds: Partial<Rectangle>): Promise<void>;
  /** Closes unless a listener of `close` refuses. */
  close(): Promise<void>;
  destroy(): Promise<void>;

  capturePage(): Promise<{ png: Uint8Array; width: number; height: number }>;
  /** Runs a script in the page with the rights of a user gesture and yields its value. */
  runScript(code: string): Promise<unknown>;
}

/**
 * A list that is JSON text already and reaches the page unread. It comes in parts, each a list by itself, so that a long
 * one is on its way while its end is still being written.
 */
export class JsonList {
  constructor(readonly parts: readonly (Uint8Array | Promise<Uint8Array>)[]) {}
}

export interface MessageSender {
  readonly window: ShellWindow;
}

export type MessageHandler = (sender: MessageSender, ...args: never[]) => unknown;

export interface ShellMessages {
  /** One handler a channel; a second one is an error. What it raises reaches the page as a rejection with its message. */
  handle(channel: string, handler: MessageHandler): void;
  removeHandler(channel: string): void;
}

export interface Display {
  id: number;
  bounds: Rectangle;
  /** The display without the system's bars. */
  workArea: Rectangle;
  scaleFactor: number;
}

export interface ShellDisplays {
  all(): Display[];
  primary(): Display;
  nearest(point: Point): Display;
}

export interface FileFilter {
  name: string;
  extensions: string[];
}

export interface FolderDialog {
  title?: Wording;
  buttonLabel?: Wording;
  defaultPath?: string;
  multiple?: boolean;
}

export interface SaveDialog {
  title?: Wording;
  buttonLabel?: Wording;
  defaultPath?: string;
  filters?: FileFilter[];
}

export interface MessageBox {
  type: 'info' | 'warning' | 'error' | 'question';
  title: Wording;
  message: Wording;
  detail?: string;
  /** Left out: one button "OK". */
  buttons?: string[];
  defaultButton?: number;
  cancelButton?: number;
}

/** Choosers answer undefined when the user gives up. */
export interface ShellDialogs {
  chooseFolders(options: FolderDialog, parent?: ShellWindow): Promise<string[] | undefined>;
  chooseSavePath(options: SaveDialog, parent?: ShellWindow): Promise<string | undefined>;
  /** The index of the button pressed. */
  showMessage(options: MessageBox, parent?: ShellWindow): Promise<number>;
  /** Works before any window exists: the last word of a start that failed. */
  showError(title: string, message: string): Promise<void>;
}

export interface ShellDesktop {
  /** Opens an address in the user's own browser; fails when the system refuses. */
  openExternal(url: string): Promise<void>;
  showInFileManager(path: string): Promise<void>;
  notify(notice: { title: string; body: string; onClick?: () => void }): void;
}

export type MenuRole =
  | 'quit'
  | 'close'
  | 'undo'
  | 'redo'
  | 'cut'
  | 'copy'
  | 'paste'
  | 'delete'
  | 'selectAll'
  | 'reload'
  | 'forceReload'
  | 'toggleDevTools'
  | 'resetZoom'
  | 'zoomIn'
  | 'zoomOut'
  | 'togglefullscreen'
  | 'minimize';

export type MenuItem =
  | { type: 'separator' }
  /** An item that the shell supplies: its label, shortcut and action. */
  | { type: 'standard'; role: MenuRole }
  | { type: 'item'; label: Wording; shortcut?: string; click: () => void }
  | { type: 'submenu'; label: Wording; items: MenuItem[] };

let installed: DesktopShell | undefined;

export function installDesktopShell(shell: DesktopShell): void {
  installed = shell;
}

/** The shell of this process. The entry installs the real one, a test its double. */
export function desktopShell(): DesktopShell {
  if (!installed) throw new Error('No desktop shell is installed.');
  return installed;
}
