/** Played to people, tried out at home, or neither can be told. */
export type SessionKind = 'gig' | 'prep' | 'unknown';

/** A gig has so many plays that lasted so long. */
export const GIG_PLAYS = 5;
export const SHORTEST_GIG_PLAY_SEC = 30;

/** One play as a DJ program logged it. */
export interface DjHistoryEntry {
  /** As the program wrote it. */
  filePath: string;
  playedAt: Date;
  /** The program did not log the time of the play itself: it is that of its session, or of the file. */
  isTimeGuessed?: boolean;
  /** The file that logged the play. */
  sessionFile: string;
  /** The program's own number of the session; for a list of one day its date, as in 20250307. */
  sessionId: number;
  sessionKind: SessionKind;
  playDurationSec: number | null;
  playEndedAt: Date | null;
  /** The members from here on are only set by programs that log them. */
  sessionHardware?: string | null;
  deckNumber?: number | null;
  bpmAtPlay?: number | null;
  /** Put on a deck together with others, not played. */
  isLoaded?: boolean;
  artist?: string;
  title?: string;
}
