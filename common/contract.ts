import type { AudioEvents, AudioRequests } from './audio';
import type { ChannelName, UnlistedChannelName } from './channels';
import type { DjRequests } from './dj';
import type { DjCrateRequests } from './dj-crates';
import type { DjExportEvents, DjExportRequests } from './dj-export';
import type { PoolAuthoringEvents, PoolAuthoringRequests } from './dj-pool-authoring';
import type { DjPoolEvents, DjPoolRequests } from './dj-pools';
import type { DjSyncEvents, DjSyncRequests } from './dj-sync';
import type { DuplicateEvents, DuplicateRequests } from './duplicates';
import type { BrivoraRequests } from './events';
import type { FingerprintEvents, FingerprintRequests } from './fingerprints';
import type { LibraryAnalyticsRequests } from './home';
import type { LibraryEvents, LibraryRequests } from './library';
import type { PlaylistRequests } from './playlists';
import type { SetHistoryRequests } from './set-history';
import type { ShellEvents, ShellRequests } from './shell';
import type { TagEvents, TagRequests } from './tags';
import type { UpdateEvents, UpdateRequests } from './updates';
import type { WishlistEvents, WishlistRequests } from './wishlist';

/** What the window may ask of the main process: one signature a name, each declared by the feature that answers it. */
export interface Requests
  extends ShellRequests,
    LibraryRequests,
    UpdateRequests,
    DjRequests,
    DjSyncRequests,
    DjCrateRequests,
    DjExportRequests,
    TagRequests,
    DuplicateRequests,
    FingerprintRequests,
    AudioRequests,
    SetHistoryRequests,
    LibraryAnalyticsRequests,
    DjPoolRequests,
    PoolAuthoringRequests,
    WishlistRequests,
    PlaylistRequests,
    BrivoraRequests {}

/** What the main process tells the window: one payload a name. */
export interface Events
  extends ShellEvents,
    LibraryEvents,
    UpdateEvents,
    DjSyncEvents,
    DjExportEvents,
    DjPoolEvents,
    PoolAuthoringEvents,
    WishlistEvents,
    TagEvents,
    DuplicateEvents,
    FingerprintEvents,
    AudioEvents {}

/** Refuses, in the compiler, a feature that types a name which is not in the list. */
type Listed<Name extends ChannelName | UnlistedChannelName> = Name;

export type RequestName = Listed<keyof Requests>;
export type RequestArguments<Name extends RequestName> = Parameters<Requests[Name]>;
export type RequestAnswer<Name extends RequestName> = Awaited<ReturnType<Requests[Name]>>;

export type EventName = Listed<keyof Events>;
/** An event without a payload is typed `undefined` and sent with its name alone. */
export type EventArguments<Name extends EventName> = Events[Name] extends undefined ? [] : [payload: Events[Name]];
