import type { PoolApiVariant, PoolRecipe, PoolSearchVariant, PoolSummary } from './dj-pool-recipes';
import type { Failure } from './failures';

/** Record pools: web sites that DJs download their music from. Moments are ISO texts. */
export interface DjPoolRequests {
  'dj:pools:list-supported': () => PoolSummary[];
  // Accounts
  'dj:pools:list-subscriptions': () => PoolSubscription[];
  'dj:pools:add-subscription': (request: PoolRequest) => PoolSubscription;
  'dj:pools:remove-subscription': (request: PoolRequest) => void;
  'dj:pools:set-subscription-enabled': (request: PoolRequest & { enabled: boolean }) => void;
  // Pools that the user added
  'dj:pools:list-custom': () => CustomPool[];
  'dj:pools:add-custom': (pool: Omit<CustomPool, 'createdAt'>) => PoolSummary;
  'dj:pools:remove-custom': (request: PoolRequest) => void;
  // Stored sign-ins
  'dj:pools:save-credentials': (
    request: PoolRequest & { username: string; password: string; loginUrl?: string },
  ) => void;
  'dj:pools:has-credentials': (request: PoolRequest) => { hasCredentials: boolean };
  'dj:pools:delete-credentials': (request: PoolRequest) => void;
  // The site's window and its session
  /** Answers when the user is done with signing in. */
  'dj:pools:open-login': (request: PoolRequest) => void;
  'dj:pools:close-login': (request: PoolRequest & { didSignIn: boolean }) => void;
  'dj:pools:show-window': (request: PoolRequest) => void;
  'dj:pools:hide-window': (request: PoolRequest) => void;
  'dj:pools:sign-out': (request: PoolRequest) => void;
  'dj:pools:signin-confirmed': (request: PoolRequest & { hasServerRecipe?: boolean; keepAttached?: boolean }) => {
    launchWizard: boolean;
  };
  'dj:pools:verify-all-sessions': (request: { requests: SessionProbeRequest[] }) => SessionProbeResult[];
  // Searches and downloads
  'dj:pools:search-track': (
    request: PoolRequest & WantedTrack & { recipe?: PoolRecipe; interactive?: boolean },
  ) => PoolSearchVariant[];
  'dj:pools:open-search': (request: PoolRequest & WantedTrack & { recipe?: PoolRecipe }) => void;
  'dj:pools:report-recipe': (request: PoolRequest & WantedTrack) => PoolPageCapture;
  'dj:pools:resolve-preview': (request: PoolRequest & { previewToken: string }) => ResolvedPreview;
  'dj:pools:download-variant': (request: VariantDownloadRequest) => VariantDownload;
  // Where downloads go
  'dj:pools:get-routing-rules': () => RoutingRule[];
  'dj:pools:set-routing-rules': (request: { rules: NewRoutingRule[] }) => RoutingRule[];
}

export interface DjPoolEvents {
  'dj:pools:captcha-detected': { slug: string; detectedAt: string; reason: CaptchaReason };
  /** Which strip of our window stays free beside a shown site; null while none is shown. */
  'dj:pools:pool-view-bounds-changed': { slug: string; panelBounds: PanelBounds | null };
  'dj:pools:download-progress': PoolDownloadProgress;
  /** A download went to another folder than the one that it was meant for. */
  'dj:pools:folder-refused': { folder: string; instead: string } & Failure;
}

export interface PoolRequest {
  slug: string;
}

export interface WantedTrack {
  artist: string;
  title: string;
}

export interface PoolSubscription {
  slug: string;
  isEnabled: boolean;
  /** When the user was last seen signed in; null once a check found them signed out. */
  lastLoginAt: string | null;
  addedAt: string;
  hasRecordedRecipe: boolean;
  lastVerifiedAt: string | null;
}

export interface CustomPool {
  slug: string;
  displayName: string;
  homepageUrl: string;
  createdAt: string;
}

/** A download must meet every member that is present. */
export interface RoutingCondition {
  fileType?: 'audio' | 'video';
  /** Part of the genre's name. */
  genre?: string;
  sourcePoolSlug?: string;
  lyricsVersion?: 'clean' | 'dirty';
}

export interface RoutingRule {
  id: number;
  order: number;
  condition: RoutingCondition;
  destinationPath: string;
  isEnabled: boolean;
}

export interface NewRoutingRule {
  condition?: RoutingCondition;
  destinationPath: string;
  /** On unless switched off. */
  isEnabled?: boolean;
}

export type CaptchaReason = 'cloudflare' | 'recaptcha' | 'unknown';

export interface PanelBounds {
  x: number;
  y: number;
  width: number;
  height: number;
}

/** How a pool's page tells whether its visitor is signed in. */
export interface SessionProbeConfig {
  /** Left out: the home page. */
  probeUrl?: string;
  loggedInSelector?: string;
  /** Stands in the final address when the visitor is signed out. */
  loggedOutUrlPattern?: string;
}

export interface SessionProbeRequest {
  slug: string;
  config?: SessionProbeConfig;
}

export interface SessionProbeResult {
  slug: string;
  status: 'signed_in' | 'signed_out' | 'unknown';
  flippedToSignedOut: boolean;
}

/** What a user sends to the makers when a pool's search is broken. */
export interface PoolPageCapture {
  html: string;
  screenshotBase64: string;
  searchUrl: string;
}

export type ResolvedPreview =
  { audioUrl: string; mediaKind: 'audio' | 'video'; sessionGated: boolean; expired?: undefined } | { expired: true };

export interface VariantDownloadRequest extends PoolRequest, Partial<WantedTrack> {
  variantId: string;
  /** What the chosen version says of itself. An id is only a position in a list that may have changed since. */
  variant?: VariantText;
  recipe?: PoolRecipe;
  apiDownload?: PoolApiVariant;
}

export type VariantText = Pick<PoolSearchVariant, 'artist' | 'title' | 'variantLabel'>;

export interface VariantDownload {
  filePath: string;
  /** The library folder that holds the file. */
  folderId: number | null;
  /** The file's track, when it is music or a video. */
  trackId: number | null;
}

interface PoolDownloadProgress {
  slug: string;
  variantId: string;
  /** Bytes. */
  received: number;
  total: number | null;
}
