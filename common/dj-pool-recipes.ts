/** How a record pool's site is used: which pages and hosts, where the search stands, what a result looks like. */
export interface PoolRecipe {
  homepageUrl: string;
  /** Its pages may lead to these hosts and their sub-domains. */
  allowedNavigationHosts: string[];
  /** When given, its pages load nothing from anywhere else. */
  allowedSubresourceHosts?: string[];
  searchInputSelector: string;
  searchSubmitButtonSelector?: string;
  searchFormSelector?: string;
  searchSubmitStrategy: SearchSubmitStrategy;
  resultRowSelector: string;
  variantLabelSelector: string;
  artistSelector: string;
  titleSelector: string;
  downloadTriggerSelector: string;
  /** Within a row, the element that carries the reference to a preview. */
  previewSelector?: string;
  previewUrlAttribute?: string;
  /** An https address with one "{value}". */
  previewUrlTemplate?: string;
  /** Hosts whose sound may be played in the window. */
  previewHosts?: string[];
  previewResolve?: PoolPreviewResolve;
  /** From the text of a version's label to the version's tag. */
  variantTagMap?: Record<string, string>;
  resultLayout?: 'rows' | 'multi-download-row' | 'expandable';
  /** "api": the site is searched through its JSON interface, which `apiConfig` describes. */
  mode?: 'api';
  apiConfig?: PoolApiConfig;
}

export type SearchSubmitStrategy = 'enter-key' | 'submit-form' | 'click-button';

/** A preview's reference is a token that the signed-in page exchanges for an address. */
export interface PoolPreviewResolve {
  method: 'GET' | 'POST';
  /** With one "{value}", as the body has. */
  urlTemplate: string;
  bodyTemplate?: string;
  /** Where the answer holds the address: names joined by dots. */
  fileField: string;
  contentType?: string;
  /** The sound, too, is for signed-in visitors only. */
  sessionGatedAudio?: boolean;
}

/** The JSON interface of a site. Paths are names joined by dots. */
export interface PoolApiConfig {
  /** With "{query}". */
  searchUrlTemplate: string;
  resultsPath: string;
  fieldMap: { id: string; artist: string; title: string; mix?: string };
  variants: { path: string; idField: string; labelField: string };
  preview?: { urlField?: string; tokenField?: string };
  download: PoolApiDownload;
  downloadedTelemetryUrlTemplate?: string;
}

/** How a download is asked for. Templates hold "{rid}" and "{tid}". */
export interface PoolApiDownload {
  urlTemplate: string;
  method?: string;
  bodyTemplate?: string;
  signedUrlField: string;
  filenameField?: string;
}

/** One pool of the catalogue, or one that the user added. */
export interface PoolSummary {
  slug: string;
  displayName: string;
  /** The folder for its downloads when no rule and no library folder takes them. */
  folderName: string;
  recipe: PoolRecipe;
}

/** One version of a song that a pool offers. */
export interface PoolSearchVariant {
  id: string;
  rowIndex: number;
  cellIndex: number;
  artist: string;
  title: string;
  variantLabel: string;
  downloadTriggerSelector: string;
  previewUrl?: string;
  previewToken?: string;
  /** The song and the version by which the JSON interface knows it. */
  apiDownload?: PoolApiVariant;
}

export interface PoolApiVariant {
  rid: number;
  tid: number;
}
