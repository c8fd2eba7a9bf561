import type { TransitionKind } from './camelot-transitions';
import type {
  FirstTimePlaysPage,
  ForgottenStatePatch,
  ForgottenTracksPage,
  MissingTracksPage,
  NamedTrack,
  OpenerCloserRow,
  RankedPlays,
  RotationBuckets,
  TopTracksPage,
  TrackDetail,
  TrackMetaRow,
  TrackPlayPage,
} from './played-tracks';

export const SET_KINDS = ['gig', 'prep', 'unknown'] as const;
export type SetKind = (typeof SET_KINDS)[number];

/** "not_a_set": the user wants these plays in no list and no statistic. */
type SetKindOverride = SetKind | 'not_a_set';

/** Which plays a question is about. */
export interface SetHistoryWindow {
  /** Instants; ISO text will do. */
  start: Date | string;
  /** The first instant after the window. */
  end: Date | string;
  /** An empty list asks for nothing, and gets an empty answer. */
  kinds: SetKind[];
  /** Left out, it means the program whose sets are shown by default. */
  djAppIds?: number[];
  /** Carried along; no statistic depends on it. */
  includeShortSets?: boolean;
}

export interface InstalledDjApp {
  id: number;
  slug: string;
  name: string;
}

/** Percentages here run from 0 to 100. */
export interface GenreShare {
  genre: string;
  count: number;
  percentage: number;
}

export interface DecadeShare {
  /** "1990s" or "Unknown". */
  decade: string;
  count: number;
  percentage: number;
}

// Sets and what the user adds to them

export interface SetSummary {
  /** Program, session and set index joined by ":". */
  setId: string;
  djAppId: number;
  rawSessionId: number;
  setIndex: number;
  appName: string | null;
  appSlug: string | null;
  sessionKind: SetKind;
  hardware: string | null;
  startedAt: Date;
  endedAt: Date;
  /** Whole minutes. */
  durationMin: number;
  /** Plays. */
  trackCount: number;
  uniqueTrackCount: number;
  bpmMin: number | null;
  bpmMax: number | null;
  bpmAvg: number | null;
  topGenre: string | null;
  /** Three at most. */
  topGenres: GenreShare[];
  venueId: number | null;
  venueName: string | null;
  /** An IANA zone name. */
  venueTimeZone: string | null;
  eventTypeId: number | null;
  eventTypeName: string | null;
  customName: string | null;
}

/** As lists of thousands of sets cross to the window: moments are ISO text. */
export type SerializedSetSummary = Omit<SetSummary, 'startedAt' | 'endedAt'> & { startedAt: string; endedAt: string };

export interface VenueInfo {
  id: number;
  name: string;
  city: string | null;
  notes: string | null;
  color: string | null;
  /** An IANA zone name. */
  timezone: string | null;
}

/** A field that is absent stays as it is, one that is null is cleared. */
export type VenuePatch = Partial<Omit<VenueInfo, 'id'>>;

export interface EventTypeInfo {
  id: number;
  name: string;
  /** One of the built-in types. */
  isDefault: boolean;
}

export interface SetMetadataView {
  setId: string;
  venueId: number | null;
  eventTypeId: number | null;
  customName: string | null;
  notes: string | null;
  /** Null: the automatic kind holds. */
  kindOverride: SetKindOverride | null;
  autoKind: SetKind | null;
}

/** A field that is absent stays as it is, one that is null is cleared. */
export type SetMetadataPatch = Partial<Omit<SetMetadataView, 'setId' | 'autoKind'>>;

// Statistics of a window. A play is real when it lasted more than 20 seconds.

export interface HeadlineStats {
  totalHours: number;
  realPlays: number;
  totalPlays: number;
  uniqueTracks: number;
  sets: number;
  avgTracksPerSet: number;
  avgSetLengthMin: number;
  tracksPerHour: number;
}

/** Months without a set are absent. Years and months are those of UTC. */
export interface MonthlyHeatmapCell {
  year: number;
  /** 1 to 12. */
  month: number;
  sets: number;
  hours: number;
}

export interface PlayedBpmRange {
  /** "120-130", "<60", "200+" or "Unknown". */
  range: string;
  /** -1 for "Unknown". */
  minBpm: number;
  /** Infinity for "200+", -1 for "Unknown". */
  maxBpm: number;
  count: number;
  percentage: number;
}

export interface RangeBreakdowns {
  bpm: PlayedBpmRange[];
  /** The 20 most played. */
  genre: { name: string; count: number; percentage: number }[];
  /** Always all four, in this order. */
  energy: { band: 'high' | 'medium' | 'low' | 'unknown'; count: number; percentage: number }[];
  /** The latest first, "Unknown" last. */
  era: DecadeShare[];
}

export interface TopGenreRow extends RankedPlays {
  genre: string;
}

// One set, and sets beside each other

export interface SessionMetrics {
  setId: string;
  realPlays: number;
  totalPlays: number;
  uniqueTracks: number;
  totalSec: number;
  avgTrackSec: number;
  longestPlaySec: number;
  shortestPlaySec: number;
  tracksPerHour: number;
}

export interface SetTrackEntry {
  /** From 1. */
  position: number;
  trackId: number | null;
  title: string | null;
  artist: string | null;
  playedAt: Date;
  /** Never more than the track's length. */
  playDurationSec: number | null;
  bpmAtPlay: number | null;
  /** As the track's tags have it. */
  rawKey: string | null;
  camelotKey: string | null;
  deckNumber: number | null;
  /** Null on the first entry. */
  transitionFromPrev: TransitionKind | null;
  /** "8A → 9A". */
  transitionDescription: string | null;
}

export interface BpmCurvePoint {
  playedAt: Date;
  bpmAtPlay: number | null;
  trackId: number | null;
  title: string | null;
  artist: string | null;
}

/** A session as the DJ program records it; a set is a part of one. */
export interface RawSessionSpan {
  startedAt: Date;
  endedAt: Date | null;
  durationSec: number | null;
}

export interface SessionDetail {
  summary: SetSummary;
  metrics: SessionMetrics;
  trackList: SetTrackEntry[];
  bpmCurve: BpmCurvePoint[];
  sessionWindow: RawSessionSpan | null;
  genreDistribution: GenreShare[];
  /** The earliest first, "Unknown" last. */
  eraDistribution: DecadeShare[];
}

export interface SetSimilarityPair {
  aSetId: string;
  bSetId: string;
  aStartedAt: Date;
  bStartedAt: Date;
  sharedTracks: number;
  /** Shared tracks among all tracks of both, 0 to 1. */
  jaccard: number;
}

export interface SetSimilarity {
  /** The 50 most alike. */
  pairs: SetSimilarityPair[];
  avgJaccard: number;
  /** Sets compared. */
  sessionCount: number;
}

export interface SessionRepetition {
  setId: string;
  /** Tracks that followed one another. */
  totalPairs: number;
  /** Pairs that follow each other in another set of the window too. */
  repeatedPairs: number;
  repeatPct: number;
  recurringTracks: (NamedTrack & { occurrencesInWindow: number })[];
}

// Harmonic analysis

export interface HarmonicFlaggedTransition {
  fromTrackId: number;
  toTrackId: number;
  fromTitle: string | null;
  toTitle: string | null;
  fromArtist: string | null;
  toArtist: string | null;
  fromKey: string;
  toKey: string;
  fromBpm: number | null;
  toBpm: number | null;
  classification: TransitionKind;
}

export interface SessionHarmonicReport {
  setId: string;
  totalTransitions: number;
  inKey: number;
  outOfKey: number;
  /** One of the two keys is not known. */
  unknown: number;
  /** The share of transitions in key among those whose keys are known. */
  inKeyPct: number;
  /** The changes out of key, in play order. */
  flagged: HarmonicFlaggedTransition[];
}

export interface LeastHarmonicSet {
  setId: string;
  startedAt: Date;
  inKeyPct: number;
  totalTransitions: number;
}

export interface WindowHarmonicSummary {
  avgInKeyPct: number;
  totalSessionsScored: number;
  leastHarmonic: LeastHarmonicSet[];
}

// Questions that an assistant model asks

export interface AiQueryRequest {
  sql: string;
  params?: (string | number | boolean | null)[];
  /** 5000 when absent. */
  maxRows?: number;
  /** 10 seconds when absent. */
  timeoutMs?: number;
}

export interface ReadOnlyQueryResult {
  ok: boolean;
  rows: Record<string, unknown>[];
  rowCount: number;
  truncated: boolean;
  ms: number;
  /** What was run, when the query was accepted. */
  finalSql?: string;
  rejectedReason?: string;
}

interface Paging {
  limit?: number;
  offset?: number;
}

interface OpenerCloserOptions {
  limit?: number;
  /** Only sets whose top genre this is. */
  genreCohort?: string | null;
}

export interface SetHistoryRequests {
  /** The newest first. */
  'set-history:list-sessions': (window: SetHistoryWindow) => SerializedSetSummary[];
  /** The programs that the user can choose from. */
  'set-history:list-dj-apps': () => InstalledDjApp[];
  'set-history:headline-stats': (window: SetHistoryWindow) => HeadlineStats;
  'set-history:monthly-heatmap': (window: SetHistoryWindow) => MonthlyHeatmapCell[];
  'set-history:range-breakdowns': (window: SetHistoryWindow) => RangeBreakdowns;
  'set-history:top-tracks': (request: SetHistoryWindow & Paging) => TopTracksPage;
  'set-history:top-genres': (request: SetHistoryWindow & { limit?: number }) => TopGenreRow[];
  /** Here and for forgotten tracks and single tracks, no kinds are all kinds. */
  'set-history:rotation-buckets': (request: { limit?: number; kinds?: SetKind[] }) => RotationBuckets;
  'set-history:forgotten-tracks': (request: Paging & { kinds?: SetKind[] }) => ForgottenTracksPage;
  'set-history:harmonic-summary': (window: SetHistoryWindow) => WindowHarmonicSummary;
  /** What a model has to know to write queries. */
  'set-history:ai-schema': () => string;
  'set-history:ai-run-query': (request: AiQueryRequest) => ReadOnlyQueryResult;
  'set-history:track-detail': (request: { trackId: number; kinds?: SetKind[] }) => TrackDetail;
  /** The newest first. */
  'set-history:track-history': (request: Paging & { trackId: number; kinds?: SetKind[] }) => TrackPlayPage;
  /** In no particular order, without those that the library does not have. */
  'set-history:track-meta': (trackIds: number[]) => TrackMetaRow[];
  'set-history:missing-tracks': (request: SetHistoryWindow & Paging) => MissingTracksPage;
  'set-history:session-detail': (setId: string) => SessionDetail;
  'set-history:session-repetition': (request: SetHistoryWindow & { setId: string }) => SessionRepetition;
  'set-history:session-harmonic': (setId: string) => SessionHarmonicReport;
  'set-history:set-similarity': (window: SetHistoryWindow) => SetSimilarity;
  'set-history:common-openers': (request: SetHistoryWindow & OpenerCloserOptions) => OpenerCloserRow[];
  'set-history:common-closers': (request: SetHistoryWindow & OpenerCloserOptions) => OpenerCloserRow[];
  'set-history:forgotten-update': (request: { trackId: number; patch: ForgottenStatePatch }) => void;
  /** The latest first. */
  'set-history:first-time-plays': (request: SetHistoryWindow & Paging) => FirstTimePlaysPage;

  'set-history:venues:list': () => VenueInfo[];
  'set-history:venues:find-or-create': (name: string) => VenueInfo;
  'set-history:venues:update': (request: { id: number; patch: VenuePatch }) => void;
  'set-history:venues:delete': (id: number) => void;
  'set-history:event-types:list': () => EventTypeInfo[];
  'set-history:event-types:find-or-create': (name: string) => EventTypeInfo;
  'set-history:event-types:update': (request: { id: number; name: string }) => void;
  'set-history:event-types:delete': (id: number) => void;
  /** Null when nothing is known of such a set. */
  'set-history:set-metadata:get': (setId: string) => SetMetadataView | null;
  'set-history:set-metadata:set': (request: { setId: string; patch: SetMetadataPatch }) => SetMetadataView;
}
