/*
 * Imports the plays of one Serato library from its session files that are new or changed. The map
 * of changed files, with their modification times, steers a run: files that must be read again are
 * taken out of it, and what is left is noted as done, but only after the plays were stored without
 * a failure. Session times come from a separate index. A failure ends up in the errors of the
 * result or in the log instead of being thrown.
 */
import { messageOf } from '../../../../common/failures';
import { logger } from '../../../logger';
import type { DjHistoryEntry } from '../../history-entry';
import { programId } from '../../program-rows';
import { SeratoHistoryDatabaseReader } from '../../serato/history-index';
import { SeratoSessionReader } from '../../serato/session-reader';
import { ImportedFiles } from '../import/imported-files';
import { PlayImport } from '../import/play-import';
import type { SyncLibrary } from '../import/sync-library';
import type { HistorySyncResult, LocationOf, ReportProgress } from '../program-sync';
import { grouped, progressOf, type SayProgress, share } from '../sync-report';
import { SeratoVolume } from './serato-volume';

/** Brings what was played with one Serato library into ours. */
export class SeratoHistory {
  readonly #location: LocationOf<'serato'>;
  readonly #library: SyncLibrary;
  readonly #reader: SeratoSessionReader;

  constructor(location: LocationOf<'serato'>, library: SyncLibrary) {
    this.#location = location;
    this.#library = library;
    this.#reader = new SeratoSessionReader(location.path);
  }

  /** A session that could not be read or stored whole is read again the next time. */
  async sync(report?: ReportProgress): Promise<HistorySyncResult> {
    const result: HistorySyncResult = { historyEntriesImported: 0, sessionFilesProcessed: 0, errors: [] };
    try {
      const program = programId(this.#library.db, 'serato');
      const files = new ImportedFiles(this.#library.db, program, 'session');
      const changed = await files.findChanged(await this.#reader.listSessionFiles());
      // This comes before the check for an empty map: if the session in progress is the only
      // changed file, the run ends here with zero counts and no progress report.
      await this.#leaveOutCurrentSession(changed);
      if (changed.size === 0) return result;

      const say = progressOf('serato', report);
      logger.info(`Serato history: importing ${changed.size} new/changed session file(s)`);
      const start = { playsProcessed: 0, playsTotal: 0, sessionsTotal: changed.size };
      say('history', 0, `Reading ${grouped(changed.size)} session file(s)…`, start);
      // The paths are copied into an array first, so the callback can delete from the map during
      // the reading. With 5 changed files of which 2 are handed to the callback, 3 are left to be
      // noted below.
      const plays = await this.#reader.readSessionsFromFiles([...changed.keys()], (file) => changed.delete(file));
      const { insertedCount, complete } = await this.#importHistoryEntries(program, plays, say);
      result.historyEntriesImported = insertedCount;
      await this.#importSessionTimes(program);
      // After an incomplete import no file is noted, not even one whose plays all went in, so that
      // the next sync takes them up again. The plays and session times stored so far stay and are
      // counted.
      if (!complete) {
        result.errors.push('History import incomplete — remaining session files deferred to the next sync');
        return result;
      }
      // Noting has to be the last step: a file noted before its plays are stored would pass for
      // done if the import then failed.
      await this.#library.write(changed, ([file, modifiedAt]) => files.note(file, modifiedAt));
      result.sessionFilesProcessed = changed.size;
      logger.info('Serato history sync completed:', result);
    } catch (error) {
      logger.error('Serato history sync failed:', error);
      result.errors.push(`History sync failed: ${messageOf(error)}`);
    }
    return result;
  }

  /** Serato writes the session of now to its file until it ends. */
  async #leaveOutCurrentSession(changed: Map<string, Date>): Promise<void> {
    // The size is checked first because reduce without a start value throws on an empty list. It
    // also saves asking whether Serato runs when there is nothing to leave out.
    if (changed.size === 0 || !(await this.#library.programs.isSeratoRunning())) return;
    // The latest is the one with the newest modification time; of two with the same time, the
    // earlier in the map wins.
    const [latest] = [...changed].reduce((newest, file) => (file[1] > newest[1] ? file : newest));
    logger.info(`Serato is running — skipping in-progress session file: ${latest}`);
    changed.delete(latest);
  }

  async #importHistoryEntries(program: number, entries: DjHistoryEntry[], say: SayProgress) {
    const plays = new PlayImport(this.#library, program);
    // findTrack is taken off its object and passed on bare, so it must not depend on being called
    // as a method.
    const { findTrack } = new SeratoVolume(this.#location.path, await this.#library.matcher);
    const playsTotal = entries.length;
    const sessionsTotal = new Set(entries.map(({ sessionId }) => sessionId)).size;
    // New plays are counted as the difference in rows, not as entries read: 300 entries that take
    // the count from 1,200 to 1,250 give 50.
    const before = plays.count();
    let complete = true;
    try {
      await plays.savePlays(entries, findTrack, (playsProcessed) => {
        const done = `${grouped(playsProcessed)} / ${grouped(playsTotal)} plays from ${grouped(sessionsTotal)} sessions`;
        const counts = { playsProcessed, playsTotal, sessionsTotal };
        say('history', 85 + share(playsProcessed, playsTotal, 10), `Importing play history — ${done}`, counts);
      });
    } catch (error) {
      logger.error('Serato history import: deferring the rest to the next sync:', error);
      // The error stops here, so that the plays already stored are still linked and put into sets
      // below; the flag tells sync to note no files.
      complete = false;
    }
    const finalizing = `Finalizing set history (${grouped(sessionsTotal)} sessions)…`;
    say('history', 97, finalizing, { playsProcessed: playsTotal, playsTotal, sessionsTotal });
    await plays.linkToTracks(findTrack);
    plays.refreshSets();
    const insertedCount = plays.count() - before;
    const parsed = `(of ${grouped(playsTotal)} parsed across ${grouped(sessionsTotal)} sessions)`;
    logger.info(`Serato history import: ${grouped(insertedCount)} new plays ${parsed}`);
    return { insertedCount, complete };
  }

  /** Stores when all sessions ended: one can have gone on long after its last play. */
  async #importSessionTimes(program: number): Promise<void> {
    // This has its own catch, so a failure here is only logged and does not keep the session files
    // from being noted.
    try {
      const index = await new SeratoHistoryDatabaseReader(this.#location.path).readIndex();
      // A session with just one of the two times is kept, and the other is stored as null.
      const sessions = [...index.values()].filter(({ startedAt, endedAt }) => startedAt || endedAt);
      // The update is skipped when nothing differs, so unchanged sessions are not rewritten. IS
      // NOT is used because, unlike <>, it treats two nulls as equal.
      await this.#library.write(sessions, ({ sessionId, startedAt, endedAt, durationSec }) =>
        this.#library.db.run(
          `INSERT INTO dj_sessions (djAppId, sessionId, startedAt, endedAt, durationSec) VALUES (?, ?, ?, ?, ?)
          ON CONFLICT (djAppId, sessionId) DO UPDATE SET
            startedAt = excluded.startedAt, endedAt = excluded.endedAt, durationSec = excluded.durationSec
          WHERE (startedAt, endedAt, durationSec) IS NOT (excluded.startedAt, excluded.endedAt, excluded.durationSec)`,
          [program, sessionId, startedAt?.toISOString() ?? null, endedAt?.toISOString() ?? null, durationSec],
        ),
      );
    } catch (error) {
      logger.warn('Failed to import Serato session times:', error);
    }
  }
}
