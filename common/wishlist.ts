/** The tracks that the user wants and does not have, and when the record pools are searched for each. */
export interface WishlistRequests {
  /** The newest first. */
  'wishlist:getAll': () => WishlistItem[];
  'wishlist:add': (items: NewWishlistItem[]) => WishlistAddition;
  'wishlist:remove': (ids: number[]) => { removed: number };
  'wishlist:updateNotes': (id: number, notes: string) => boolean;
  'wishlist:getCount': () => number;
  'wishlist:checkLibrary': (items: Pick<WishlistItem, 'id' | 'artist' | 'title'>[]) => LibraryCheck[];
  'dj:pools:wishlist:due': () => DueWishlistItem[];
  'dj:pools:wishlist:record-result': (request: WishlistSearchResult) => WishlistScheduleRow;
  'dj:pools:wishlist:schedule-get-all': () => WishlistScheduleRow[];
  'dj:pools:wishlist:notify-found': (notice: FoundNotice) => void;
  /** All of them when none is named. Answers how many. */
  'dj:pools:wishlist:mark-due': (request?: { itemIds?: number[] }) => number;
}

export interface WishlistEvents {
  /** The user clicked the notice that a wanted track was found. */
  'dj:pools:wishlist:navigate': undefined;
}

export interface WishlistItem {
  id: number;
  artist: string;
  title: string;
  bpm: number | null;
  key: string | null;
  genre: string[] | null;
  label: string | null;
  sourcePlaylistName: string | null;
  sourcePlaylistProvider: string | null;
  /** The page of the playlist that it came from. */
  sourceRoute: string | null;
  notes: string | null;
  /** ISO text. */
  createdAt: string;
}

export type NewWishlistItem = Pick<WishlistItem, 'artist' | 'title'> & Partial<Omit<WishlistItem, 'id' | 'createdAt'>>;

export interface WishlistAddition {
  added: number;
  /** Songs that were on the list already. */
  skipped: number;
}

export interface LibraryCheck {
  wishlistItemId: number;
  hasMatch: boolean;
  matchCount: number;
}

export interface DueWishlistItem {
  wishlistItemId: number;
  artist: string;
  title: string;
  attemptCount: number;
}

/** "partial": a match that may be another version; "transient": the search failed and says nothing. */
export type WishlistOutcome = 'found' | 'partial' | 'empty' | 'transient';

export interface WishlistSearchResult {
  wishlistItemId: number;
  outcome: WishlistOutcome;
  foundPoolSlug?: string;
  errorMessage?: string;
}

export interface WishlistScheduleRow {
  wishlistItemId: number;
  status: 'active' | 'found' | 'exhausted';
  /** Searches in a row that found nothing. */
  attemptCount: number;
  /** ISO text, empty when there is none. */
  nextDueAt: string;
  lastAttemptAt: string | null;
  foundAt: string | null;
  foundPoolSlug: string | null;
  lastOutcome: WishlistOutcome | null;
  lastError: string | null;
}

export interface FoundNotice {
  wishlistItemId: number;
  artist: string;
  title: string;
  poolDisplayName: string;
  partial: boolean;
}
