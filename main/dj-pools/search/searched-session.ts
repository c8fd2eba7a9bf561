import type { PoolSummary } from '../../../common/dj-pool-recipes';
import type { Site, SiteView } from '../../../platform/desktop-shell';

/** What searches and downloads ask of a pool's session. */
export interface SearchedSession {
  readonly pool: PoolSummary;
  readonly site: Site;
  /** The pool's own view: what its window shows while it is open. */
  readonly view: SiteView;
  /** Undefined as long as nobody has looked. */
  readonly isSignedIn: boolean | undefined;
  ensureViewLoaded(signal?: AbortSignal): Promise<SiteView>;
  ensureSignedIn(signal?: AbortSignal): Promise<boolean>;
  probeViewSignedOut(view: SiteView): Promise<boolean>;
  acquireSearchView(signal?: AbortSignal): Promise<SiteView>;
  ensureSearchViewReady(view: SiteView, signal?: AbortSignal): Promise<unknown>;
  resetSearchView(view: SiteView): Promise<unknown>;
  releaseSearchView(view: SiteView): void;
  navigateInteractiveView(url: string): Promise<unknown>;
  capturePoolView(): Promise<{ html: string; screenshotBase64: string; url: string }>;
}

export interface SearchedSessions {
  getSession(slug: string): SearchedSession;
  findSession(slug: string): SearchedSession | undefined;
  showWindow(slug: string): Promise<unknown>;
  getCurrentlyAttachedSlug(): string | undefined;
  readonly captcha: { detected(slug: string): { lastSeenAt: Date } | null | undefined };
}
