import { readFile, stat } from 'node:fs/promises';
import { extname, join, parse } from 'node:path';
import { listFolder } from '../../files/list-folder';
import { isReadable } from '../../files/not-found';
import { logger } from '../../logger';
import { type DjHistoryEntry, GIG_PLAYS, type SessionKind, SHORTEST_GIG_PLAY_SEC } from '../history-entry';
import { adatFieldDate, adatFieldString, adatFieldUint, parseSeratoAdat } from './adat';
import { SeratoHistoryDatabaseReader, type SeratoSessionIndexEntry } from './history-index';
import { seratoHistoryPath } from './serato-folders';
import { findFirstByTag, type SeratoTlvEntry, SeratoTlvParser } from './tlv';

interface SeratoPlay {
  filePath: string;
  playedAt: Date | null;
  durationSec: number | null;
  deckNumber: number | null;
  bpmAtPlay: number | null;
}

/** The log of one session. */
export interface SeratoSession {
  sessionId: number;
  sessionFile: string;
  fileMtime: Date;
  /** The first time that any entry gives. */
  sessionStart: Date | null;
  tracks: SeratoPlay[];
}

/** This many tracks with one time were put into a list, not played. */
const LOADED_TOGETHER = 5;
const LONGEST_PLAY_SEC = 86_400;

/** Reads what was played with the Serato library in one folder. */
export class SeratoSessionReader {
  readonly #folder: string;
  readonly #index: SeratoHistoryDatabaseReader;

  constructor(volumePath: string) {
    this.#folder = seratoHistoryPath(volumePath);
    this.#index = new SeratoHistoryDatabaseReader(volumePath);
  }

  exists(): Promise<boolean> {
    return isReadable(this.#folder);
  }

  getHistoryPath(): string {
    return this.#folder;
  }

  /** One file a session. Older versions kept them in the folder above. */
  async listSessionFiles(): Promise<string[]> {
    const files: string[] = [];
    for (const folder of [join(this.#folder, 'Sessions'), this.#folder]) {
      // A folder that cannot be listed adds no plays now; those that are known stay, and the next sync looks again.
      const entries = await listFolder(folder).catch(() => []);
      for (const entry of entries) {
        const isSession = entry.isFile() && ['.session', '.crate'].includes(extname(entry.name).toLowerCase());
        if (isSession) files.push(join(folder, entry.name));
      }
    }
    return files;
  }

  async readAllSessions(): Promise<DjHistoryEntry[]> {
    return (await this.exists()) ? this.readSessionsFromFiles(await this.listSessionFiles()) : [];
  }

  /** `onFailure` hears of each file that cannot be read now, as when its drive has just gone. */
  async readSessionsFromFiles(files: readonly string[], onFailure?: (file: string) => void): Promise<DjHistoryEntry[]> {
    if (files.length === 0) return [];
    const index = await this.#index.readIndex();
    const sessions: DjHistoryEntry[][] = [];
    for (const file of files) {
      try {
        const session = await this.parseSessionFile(file);
        if (session) sessions.push(toHistoryEntries(session, index.get(session.sessionId)));
      } catch (error) {
        logger.warn(`Failed to read Serato session file ${file}:`, error);
        onFailure?.(file);
      }
    }
    const entries = sessions.flat();
    logger.info(`Read ${entries.length} history entries from ${files.length} Serato session files`);
    return entries;
  }

  /** Undefined when the file is not named by the number of a session. */
  async parseSessionFile(sessionFile: string): Promise<SeratoSession | undefined> {
    const { name } = parse(sessionFile);
    if (!/^\d+$/.test(name)) return undefined;
    const [bytes, { mtime }] = await Promise.all([readFile(sessionFile), stat(sessionFile)]);
    const session: SeratoSession = {
      sessionId: Number(name),
      sessionFile,
      fileMtime: mtime,
      sessionStart: null,
      tracks: [],
    };
    const entries = new SeratoTlvParser(bytes);
    while (entries.next()) {
      if (entries.tag !== 'oent' && entries.tag !== 'otrk') continue;
      const adat = findFirstByTag(entries, 'adat');
      const play = adat ? extractTrackFromAdat(adat.data) : extractTrackFromLegacyChildren(entries);
      if (adat) session.sessionStart ??= play.playedAt;
      if (play.filePath) session.tracks.push(play);
    }
    return session;
  }
}

function extractTrackFromAdat(data: Buffer): SeratoPlay {
  const adat = parseSeratoAdat(data);
  const within = (key: number, least: number, most: number) => {
    const value = adatFieldUint(adat, key);
    return value !== null && value >= least && value <= most ? value : null;
  };
  return {
    filePath: adatFieldString(adat, 2),
    playedAt: adatFieldDate(adat, 28),
    durationSec: within(45, 0, 99_999),
    deckNumber: within(31, 1, 4),
    bpmAtPlay: within(15, 40, 250),
  };
}

/** Older logs hold a path and a time. That of the play goes before that of the entry. */
function extractTrackFromLegacyChildren(play: SeratoTlvEntry): SeratoPlay {
  let filePath = '';
  let playedSec = 0;
  let addedSec = 0;
  const parts = new SeratoTlvParser(play.data);
  while (parts.next()) {
    const { tag } = parts;
    if (tag === 'ptrk') filePath = parts.text;
    if (tag === 'utme') playedSec = getUint32Value(parts) || playedSec;
    if (tag === 'uadd') addedSec ||= getUint32Value(parts);
  }
  const seconds = playedSec || addedSec;
  const playedAt = seconds > 0 ? new Date(seconds * 1000) : null;
  return { filePath, playedAt, durationSec: null, deckNumber: null, bpmAtPlay: null };
}

function getUint32Value({ data }: SeratoTlvEntry): number {
  return data.length < 4 ? 0 : data.readUInt32BE();
}

function toHistoryEntries(session: SeratoSession, index: SeratoSessionIndexEntry | undefined): DjHistoryEntry[] {
  const { sessionId, sessionFile, tracks } = session;
  const sessionKind = classifySession(session, index);
  const start = resolvePlayedAt(session, index);
  const plays = tracks.map((track) => ({
    ...track,
    playedAt: track.playedAt ?? start,
    isTimeGuessed: !track.playedAt,
  }));
  const counts = new Map<number, number>();
  for (const { playedAt } of plays) counts.set(playedAt.getTime(), (counts.get(playedAt.getTime()) ?? 0) + 1);
  return plays.map(({ filePath, playedAt, isTimeGuessed, durationSec, deckNumber, bpmAtPlay }) => {
    const playDurationSec = durationSec === null ? null : Math.min(durationSec, LONGEST_PLAY_SEC);
    return {
      filePath,
      playedAt,
      ...(isTimeGuessed && { isTimeGuessed }),
      sessionFile,
      sessionId,
      sessionKind,
      playDurationSec,
      playEndedAt: playDurationSec === null ? null : new Date(playedAt.getTime() + playDurationSec * 1000),
      sessionHardware: index?.hardware ?? null,
      deckNumber,
      bpmAtPlay,
      isLoaded: (counts.get(playedAt.getTime()) ?? 0) >= LOADED_TOGETHER,
    };
  });
}

/** When a play that has no time of its own took place, as near as can be told. */
function resolvePlayedAt({ sessionStart, fileMtime }: SeratoSession, index: SeratoSessionIndexEntry | undefined): Date {
  return sessionStart ?? index?.startedAt ?? parseIndexDate(index?.dateString) ?? fileMtime;
}

/** Midnight in UTC of a date that is written as in "2025-03-07". Others leave open which number is the month. */
function parseIndexDate(text: string | null | undefined): Date | null {
  const date = new Date(/^\d{4}-\d\d-\d\d/.exec(text ?? '')?.[0] ?? Number.NaN);
  return Number.isNaN(date.getTime()) ? null : date;
}

export function classifySession(
  { tracks }: Pick<SeratoSession, 'tracks'>,
  index: SeratoSessionIndexEntry | undefined,
): SessionKind {
  if (index?.hardware === 'Offline Player') return 'prep';
  const played = tracks.filter(({ durationSec }) => durationSec !== null && durationSec >= SHORTEST_GIG_PLAY_SEC);
  const distinct = new Set(tracks.map(({ filePath }) => filePath.toLowerCase()));
  if (played.length >= GIG_PLAYS && distinct.size >= GIG_PLAYS) return 'gig';
  return !index?.hardware && played.length === 0 ? 'prep' : 'unknown';
}
