import type { ChannelName, UnlistedChannelName } from '../common/channels';
import type { Wording } from '../common/shell-texts';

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

/**
 * Web sites that the application uses for its user. Each has a browser of its own that keeps what the site stores. It runs
 * only while it is needed: out of sight while the application works with the site, or in a window for the user.
 */
export interface ShellSites {
  /** Opens nothing yet: the first use starts the site's browser. */
  open(options: SiteOptions): Site;
}

export interface SiteOptions {
  /** Holds what the site stores, such as the user's sign-in. No two sites share one. */
  profileFolder: string;
  /** Where its pages may lead. Their frames are not asked about. */
  mayVisit(url: string): boolean;
}

export interface SiteEvents {
  /** A page or something in it asks the site, also for each step of a redirect. */
  request: [request: SiteRequest];
  answer: [request: SiteRequest, answer: { status: number; headers: Record<string, string> }];
  failure: [request: SiteRequest, reason: string];
  /** A view has come to this page. */
  load: [view: SiteView, url: string];
  /** A page wanted to lead where it may not. It stays where it is. */
  refuse: [refusal: SiteRefusal];
  /** The site's window has closed: by `hide`, or by the user. */
  'window-closed': [];
}

export interface SiteRequest {
  /** What asks: undefined for a window that the site has opened. */
  view: SiteView | undefined;
  /** For the view's page itself, not for a frame or a part of it. */
  isPage: boolean;
  /** "document", "xhr", "fetch", "image", "script" and so on. */
  kind: string;
  method: string;
  url: string;
  /** What it sends. Ask at once: it goes with the page. */
  readBody(): Promise<string | undefined>;
}

export interface SiteRefusal {
  url: string;
  by: 'link' | 'redirect' | 'new window';
  isShown: boolean;
}

/** Work out of sight failed, because the site is open in its window. */
export class SiteShownError extends Error {
  override readonly name = 'SiteShownError';
}

export interface Site {
  readonly isShown: boolean;
  /** What the site's window shows while it is open. Out of sight otherwise. */
  readonly view: SiteView;
  on<Name extends keyof SiteEvents>(event: Name, listener: (...details: SiteEvents[Name]) => void): Unsubscribe;

  /** One more view, always out of sight: while the site is shown, its work fails with a `SiteShownError`. */
  openView(): SiteView;
  /**
   * Answers when the site's browser runs, and keeps it running until the answer is called. Only a few run at once, so that
   * it may have to wait for its turn.
   */
  keepRunning(signal?: AbortSignal): Promise<() => void>;
  /** Opens the window where `view` stood last, else at `home`. Work out of sight stops with a `SiteShownError`. */
  show(options: { home: string; place: Rectangle }): Promise<void>;
  focus(): Promise<void>;
  setPlace(place: Rectangle): Promise<void>;
  hide(): Promise<void>;

  /**
   * Takes the file that the site offers after `begin`, whichever of its pages does. What it offers at other times is
   * refused out of sight, and in its window the browser saves it as usual.
   */
  download(begin: () => Promise<unknown>, options: SiteDownloadOptions): Promise<SiteFile>;
  hasCookies(): Promise<boolean>;
  /** With these headers, a request of our own counts as the site's visitor. */
  visitorHeaders(url: string): Promise<Record<string, string>>;
  /** Deletes all that the site has stored. */
  forget(): Promise<void>;
  /** Ends the browser, once the site has stored everything. The next use starts it again. */
  end(): Promise<void>;
}

/**
 * One page of a site. It outlives the site's browser: its next use loads the page again where it stood. Its work stops
 * with the signal that it was given.
 */
export interface SiteView {
  /** Undefined while it has no page: before the first, after `clear`, and while the browser does not run. */
  readonly url: string | undefined;
  readonly lastUrl: string | undefined;
  /** The HTTP status with which the page came. */
  readonly status: number | undefined;

  /** Fails when no page comes, not when the page tells of an error. */
  load(url: string, signal?: AbortSignal): Promise<void>;
  /** Answers when the page that is on its way has loaded; at once when none is. */
  whenLoaded(signal?: AbortSignal): Promise<void>;
  /**
   * Runs a script in the page with the rights of a user gesture and yields its value. Fails when the page is left
   * meanwhile. The signal ends a script only out of sight; in the site's window it just ends the wait.
   */
  runScript(code: string, signal?: AbortSignal): Promise<unknown>;
  /** Runs a script if there is a page, else yields undefined. It does not keep the browser from ending. */
  glance(code: string): Promise<unknown>;
  /** PNG. */
  capturePage(options: { maxWidth: number }): Promise<Uint8Array>;
  /**
   * Leaves the page, which ends all its scripts. The next use begins there again, or at the address that is given. The
   * site's window keeps its page and only stops loading.
   */
  clear(nextUrl?: string): Promise<void>;
  close(): Promise<void>;
}

export interface SiteDownloadOptions {
  folder: string;
  signal?: AbortSignal;
  /** Called first when the file begins to arrive. */
  onProgress?(progress: { received: number; total: number | null }): void;
}

export interface SiteFile {
  /** In the folder, under a name that no other file has. */
  path: string;
  offeredName: string;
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
