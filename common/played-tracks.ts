export interface SetHistoryPage<Row> {
  rows: Row[];
  hasMore: boolean;
  /** As they were asked for. */
  offset: number;
  limit: number;
}

/** "rising": played more in the last 90 days than in the 90 before. "none": not enough plays to tell. */
export type RotationStatus = 'rising' | 'in_rotation' | 'declining' | 'retired' | 'none';

/** How well the DJ knows a track. */
export interface Familiarity {
  /** 0 to 100. */
  score: number;
  tier: 'hot' | 'familiar' | 'warming' | 'cold';
  /** Each of the three is a share, 0 to 1, of the greatest value that any track has. */
  recencyWeighted: number;
  setBreadth: number;
  lifetimeCount: number;
}

/** A track as lists name it. Several artists are joined by ", ". */
export interface NamedTrack {
  trackId: number;
  title: string | null;
  artist: string | null;
}

/** How something moved against the window of the same length just before. */
export interface RankedPlays {
  plays: number;
  prevPlays: number;
  rank: number;
  /** Null, as `deltaRank`, when it was not played then. */
  prevRank: number | null;
  /** Above 0: it moved up. */
  deltaRank: number | null;
  trend: 'new' | 'up' | 'down' | 'flat';
}

interface TopTrackRow extends NamedTrack, RankedPlays {
  rotationStatus: RotationStatus;
  familiarity: Familiarity;
}

export interface FirstTimePlayRow extends NamedTrack {
  firstPlayedAt: Date;
  playsInWindow: number;
}

export interface OpenerCloserRow extends NamedTrack {
  /** Sets. */
  count: number;
  percentOfSets: number;
}

export type TopTracksPage = SetHistoryPage<TopTrackRow>;
export type FirstTimePlaysPage = SetHistoryPage<FirstTimePlayRow>;

export interface RotationBucketRow extends NamedTrack {
  /** In the last 90 days, and in the 90 days before. */
  currentPlays: number;
  priorPlays: number;
  lifetimePlays: number;
  lastPlayedAt: Date | null;
  rotationStatus: RotationStatus;
  familiarity: Familiarity;
}

export interface RotationBuckets {
  rising: RotationBucketRow[];
  inRotation: RotationBucketRow[];
  declining: RotationBucketRow[];
  retired: RotationBucketRow[];
  /** How long the lists are before they are cut to the limit. */
  totals: { rising: number; inRotation: number; declining: number; retired: number };
}

export interface ForgottenTrackRow extends NamedTrack {
  lifetimePlays: number;
  lastPlayedAt: Date | null;
  familiarity: Familiarity;
  rotationStatus: 'retired' | 'in_rotation';
  /** One that is over stays here until the user sets another. */
  snoozedUntil: Date | null;
  isDismissed: boolean;
}

export type ForgottenTracksPage = SetHistoryPage<ForgottenTrackRow>;

export interface ForgottenStatePatch {
  dismissed?: boolean;
  /** Null ends the snooze; ISO text will do. */
  snoozedUntil?: Date | string | null;
}

export interface MixFlowEdge {
  otherTrackId: number;
  title: string | null;
  artist: string | null;
  count: number;
}

/** What is mixed into and out of a track, the most frequent first. The totals count what the lists leave out too. */
export interface TrackMixFlow {
  trackId: number;
  outgoing: MixFlowEdge[];
  incoming: MixFlowEdge[];
  outgoingTotal: number;
  incomingTotal: number;
}

/** Where in a set a track is played. */
export interface TrackPositionDistribution {
  trackId: number;
  /** Always ten, 1 to 10. */
  buckets: { decile: number; count: number }[];
  avgProgressPct: number;
  /** Real plays. One set can have several. */
  totalAppearances: number;
  sets: number;
}

export interface TrackDetail extends NamedTrack {
  genres: string[];
  rawKey: string | null;
  camelotKey: string | null;
  bpm: number | null;
  year: number | null;
  filePath: string;
  durationSec: number | null;
  familiarity: Familiarity;
  rotationStatus: RotationStatus;
  currentPlays: number;
  priorPlays: number;
  lifetimePlays: number;
  lastPlayedAt: Date | null;
  positionDistribution: TrackPositionDistribution;
  mixFlow: TrackMixFlow;
}

/** What tables show of a track. */
export interface TrackMetaRow extends NamedTrack {
  bpm: number | null;
  camelotKey: string | null;
  year: number | null;
  /** The first one. */
  genre: string | null;
  filePath: string;
  durationSec: number | null;
  lastPlayedAt: Date | null;
  isDeleted: boolean;
  rating: number | null;
  /** Its drive is known and not connected. */
  isVolumeOffline: boolean;
}

export interface TrackPlayRow {
  playId: number;
  setId: string | null;
  playedAt: Date;
  positionInSet: number;
  setTrackCount: number;
  bpmAtPlay: number | null;
  playDurationSec: number | null;
  deckNumber: number | null;
  venueTimeZone: string | null;
}

export type TrackPlayPage = SetHistoryPage<TrackPlayRow>;

/** A played file that the library does not have, or has without a name. */
export interface MissingTrackRow {
  originalFilePath: string;
  displayName: string;
  plays: number;
  firstPlayedAt: Date | null;
  lastPlayedAt: Date | null;
}

export type MissingTracksPage = SetHistoryPage<MissingTrackRow>;
