import type { Rectangle, Unsubscribe } from './desktop-shell';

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
