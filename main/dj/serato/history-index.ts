/*
 * Reads the list of sessions into a map by session number. The top level is walked entry by entry;
 * each `oses` entry is searched for its `adat` record, whose numbered fields become one index
 * entry. A missing file gives an empty map, and a failure is logged, not thrown.
 */
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { isReadable } from '../../files/not-found';
import { logger } from '../../logger';
import { adatFieldDate, adatFieldString, adatFieldUint, parseSeratoAdat, type SeratoAdat } from './adat';
import { seratoHistoryPath } from './serato-folders';
import { findFirstByTag, SeratoTlvParser } from './tlv';

/** What Serato notes of a session as a whole. */
export interface SeratoSessionIndexEntry {
  /**
   * The key of the index; an entry without it is left out.
   */
  sessionId: number;
  dateString: string | null;
  uuid: string | null;
  /** "Offline Player" when there was none. */
  hardware: string | null;
  startedAt: Date | null;
  endedAt: Date | null;
  /**
   * Taken from its own field, not worked out from the start and the end.
   */
  durationSec: number | null;
}

/** Reads "history.database", the list of all sessions. */
export class SeratoHistoryDatabaseReader {
  readonly #path: string;

  constructor(volumePath: string) {
    this.#path = join(seratoHistoryPath(volumePath), 'history.database');
  }

  exists(): Promise<boolean> {
    return isReadable(this.#path);
  }

  /** The sessions by their numbers; those that can be read. */
  async readIndex(): Promise<Map<number, SeratoSessionIndexEntry>> {
    // Filled as the reading goes on, so sessions found before a failure are still returned.
    const index = new Map<number, SeratoSessionIndexEntry>();
    if (!(await this.exists())) return index;
    try {
      const entries = new SeratoTlvParser(await readFile(this.#path));
      while (entries.next()) {
        const adat = entries.tag === 'oses' ? findFirstByTag(entries, 'adat') : undefined;
        const session = adat && readSession(parseSeratoAdat(adat.data));
        // When a number occurs twice, the later entry replaces the earlier one.
        if (session) index.set(session.sessionId, session);
      }
    } catch (error) {
      logger.warn(`Failed to read Serato history.database at ${this.#path}:`, error);
    }
    return index;
  }
}

function readSession(adat: SeratoAdat): SeratoSessionIndexEntry | undefined {
  const sessionId = adatFieldUint(adat, 1);
  // Compared with null, so a session with the number 0 is kept.
  if (sessionId === null) return undefined;
  return {
    sessionId,
    dateString: adatFieldString(adat, 41) || null,
    uuid: adatFieldString(adat, 62) || null,
    hardware: adatFieldString(adat, 63) || null,
    startedAt: adatFieldDate(adat, 43),
    endedAt: adatFieldDate(adat, 44),
    durationSec: adatFieldUint(adat, 45),
  };
}
