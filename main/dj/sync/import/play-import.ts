import { toStoredTime } from '../../../database/stored-time';
import { refreshMaterializedSets } from '../../../set-history/materialize-sets';
import type { DjHistoryEntry, SessionKind } from '../../history-entry';
import type { SyncLibrary } from './sync-library';

type FindTrack = (path: string) => number | undefined;

/** All that some programs know of a track's plays. */
export interface LastPlay {
  filePath: string;
  trackId: number;
  playedAt: Date;
  /** The library file that tells it. */
  sessionFile: string;
  sessionKind?: SessionKind;
}

/** Nothing when the track has left the library since it was found. */
const TRACK = '(SELECT id FROM tracks WHERE id = ?)';
/** There is one row for each play. */
const ADD_PLAY = `INSERT OR IGNORE INTO dj_play_history (djAppId, trackId, originalFilePath, playedAt, playDurationSec,
    playEndedAt, deckNumber, bpmAtPlay, sessionFile, sessionId, sessionKind, sessionHardware, isLoaded)
  VALUES (?, ${TRACK}, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?)`;

const PLAYS_BETWEEN_REPORTS = 100;

/** Keeps what was played with one program. */
export class PlayImport {
  readonly #library: SyncLibrary;
  readonly #programId: number;

  constructor(library: SyncLibrary, programId: number) {
    this.#library = library;
    this.#programId = programId;
  }

  count(): number {
    const sql = 'SELECT count(*) AS count FROM dj_play_history WHERE djAppId = ?';
    return this.#library.db.query<{ count: number }>(sql, [this.#programId])[0]?.count ?? 0;
  }

  /** Plays of the programs' logs. What was stored stays when a later one fails. */
  async savePlays(plays: DjHistoryEntry[], find: FindTrack, onProgress?: (done: number) => void): Promise<void> {
    const hasLastPlays = this.#hasLastPlays();
    let done = 0;
    await this.#library.write(plays, (play) => {
      const isKnown = play.isTimeGuessed ? this.#isInSession(play) : hasLastPlays && this.#moveToSession(play);
      if (!isKnown) this.#savePlay(play, find(play.filePath));
      done += 1;
      if (done % PLAYS_BETWEEN_REPORTS === 0 || done === plays.length) onProgress?.(done);
    });
  }

  /** Yields how many were not known, from whatever source. */
  async saveLastPlays(plays: LastPlay[]): Promise<number> {
    if (plays.length === 0) return 0;
    const key = (path: string, playedAt: string) => `${playedAt} ${path}`;
    const known = this.#library.db.query<{ path: string; playedAt: string }>(
      'SELECT originalFilePath AS path, playedAt FROM dj_play_history WHERE djAppId = ?',
      [this.#programId],
    );
    const keys = new Set(known.map(({ path, playedAt }) => key(path, playedAt)));
    const news = plays.filter(({ filePath, playedAt }) => !keys.has(key(filePath, toStoredTime(playedAt))));
    await this.#library.write(news, ({ filePath, trackId, playedAt, sessionFile, sessionKind = null }) =>
      this.#library.db.run(
        `INSERT OR IGNORE INTO dj_play_history (djAppId, trackId, originalFilePath, playedAt, sessionFile, sessionKind)
        VALUES (?, ${TRACK}, ?, ?, ?, ?)`,
        [this.#programId, trackId, filePath, playedAt, sessionFile, sessionKind],
      ),
    );
    return news.length;
  }

  /** A file can enter the library after it was played. Yields for how many files that has come out. */
  async linkToTracks(find: FindTrack): Promise<number> {
    const { db } = this.#library;
    const unlinked = db.query<{ path: string }>(
      // The plus keeps SQLite from going through all plays of the program.
      'SELECT DISTINCT originalFilePath AS path FROM dj_play_history WHERE trackId IS NULL AND +djAppId = ?',
      [this.#programId],
    );
    const found = unlinked.flatMap(({ path }) => {
      const trackId = find(path);
      return trackId === undefined ? [] : [{ path, trackId }];
    });
    await this.#library.write(found, ({ path, trackId }) =>
      db.run(
        `UPDATE dj_play_history SET trackId = ${TRACK}
        WHERE djAppId = ? AND originalFilePath = ? AND trackId IS NULL`,
        [trackId, this.#programId, path],
      ),
    );
    return found.length;
  }

  /** After a full sync, which follows every scan. The kind of a set depends on its tracks. */
  async linkNewTracks(find: FindTrack): Promise<void> {
    if ((await this.linkToTracks(find)) > 0) this.refreshSets();
  }

  refreshSets(): void {
    refreshMaterializedSets(this.#library.db.handle);
  }

  #hasLastPlays(): boolean {
    const sql = 'SELECT 1 FROM dj_play_history WHERE djAppId = ? AND sessionId IS NULL LIMIT 1';
    return this.#library.db.query(sql, [this.#programId]).length > 0;
  }

  /** Its guessed time can be another one than when the log was last read. */
  #isInSession({ filePath, sessionId }: DjHistoryEntry): boolean {
    const sql = 'SELECT 1 FROM dj_play_history WHERE djAppId = ? AND originalFilePath = ? AND sessionId = ?';
    return this.#library.db.query(sql, [this.#programId, filePath, sessionId]).length > 0;
  }

  /** A play that was only known as the last one of its track becomes one of its session. */
  #moveToSession({ filePath, playedAt, sessionId, sessionFile, ...play }: DjHistoryEntry): boolean {
    const { changes } = this.#library.db.run(
      `UPDATE OR IGNORE dj_play_history SET sessionId = ?, sessionFile = ?, playDurationSec = ?, playEndedAt = ?
      WHERE djAppId = ? AND originalFilePath = ? AND playedAt = ? AND sessionId IS NULL`,
      [sessionId, sessionFile, play.playDurationSec, play.playEndedAt, this.#programId, filePath, playedAt],
    );
    return changes > 0;
  }

  /** Serato logs a load and the play that follows in the same second: of the two, the longer one is kept. */
  #savePlay(play: DjHistoryEntry, trackId: number | undefined): void {
    const { db } = this.#library;
    const { filePath, playedAt, playDurationSec, playEndedAt, deckNumber = null, bpmAtPlay = null } = play;
    const { sessionFile, sessionId, sessionKind, sessionHardware = null, isLoaded = null } = play;
    const { changes } = db.run(ADD_PLAY, [
      ...[this.#programId, trackId ?? null, filePath, playedAt, playDurationSec, playEndedAt, deckNumber, bpmAtPlay],
      ...[sessionFile, sessionId, sessionKind, sessionHardware, isLoaded],
    ]);
    if (changes > 0 || playDurationSec === null) return;
    db.run(
      `UPDATE dj_play_history SET playDurationSec = ?, playEndedAt = ?, deckNumber = coalesce(?, deckNumber),
        bpmAtPlay = coalesce(?, bpmAtPlay)
      WHERE djAppId = ? AND originalFilePath = ? AND playedAt = ? AND sessionId = ? AND ifnull(playDurationSec, -1) < ?`,
      [
        ...[playDurationSec, playEndedAt, deckNumber, bpmAtPlay],
        ...[this.#programId, filePath, playedAt, sessionId, playDurationSec],
      ],
    );
  }
}
