import { readFile } from 'node:fs/promises';
import { basename, extname, join } from 'node:path';
import { listFolder } from '../../files/list-folder';
import { isReadable } from '../../files/not-found';
import { logger } from '../../logger';
import { type DjHistoryEntry, GIG_PLAYS, type SessionKind, SHORTEST_GIG_PLAY_SEC } from '../history-entry';

/** One play of a day's list. */
interface RawPlay {
  filePath: string;
  /** In Unix seconds. */
  lastPlayTime: number;
  artist?: string;
  title?: string;
}

interface TrackList {
  /** The day, as in 20250307. */
  sessionId: number;
  sessionFile: string;
  rawEntries: RawPlay[];
}

/** The lists do not say how long a track played: until the next one, but no longer than this. */
const LONGEST_PLAY_SEC = 600;
const LAST_PLAY_SEC = 180;

/** Reads what VirtualDJ played, one list a day, from the "History" folder beside its database. */
export class VirtualDJHistoryReader {
  readonly #folder: string;

  constructor(basePath: string) {
    this.#folder = join(basePath, 'History');
  }

  exists(): Promise<boolean> {
    return isReadable(this.#folder);
  }

  getHistoryPath(): string {
    return this.#folder;
  }

  async listSessionFiles(): Promise<string[]> {
    return (await listsBelow(this.#folder)).sort();
  }

  async readAllSessions(): Promise<DjHistoryEntry[]> {
    return (await this.exists()) ? this.readSessionsFromFiles(await this.listSessionFiles()) : [];
  }

  /** `onFailure` hears of each file that cannot be read now, as when its drive has just gone. */
  async readSessionsFromFiles(files: readonly string[], onFailure?: (file: string) => void): Promise<DjHistoryEntry[]> {
    if (files.length === 0) return [];
    const entries: DjHistoryEntry[] = [];
    for (const file of files) {
      try {
        const list = await this.parseSessionFile(file);
        if (list) entries.push(...this.toHistoryEntries(list));
      } catch (error) {
        logger.warn(`Failed to read VirtualDJ history file ${file}:`, error);
        onFailure?.(file);
      }
    }
    logger.info(`Read ${entries.length} history entries from ${files.length} VirtualDJ tracklist files`);
    return entries;
  }

  /** Undefined when the file is not named by a day. */
  async parseSessionFile(file: string): Promise<TrackList | undefined> {
    const sessionId = sessionIdFromFilename(file);
    if (sessionId === undefined) return undefined;
    return { sessionId, sessionFile: file, rawEntries: readPlays(await readFile(file, 'utf8')) };
  }

  toHistoryEntries({ sessionId, sessionFile, rawEntries }: TrackList): DjHistoryEntry[] {
    const plays = [...rawEntries].sort((a, b) => a.lastPlayTime - b.lastPlayTime);
    const sessionKind = classifySessionSorted(plays);
    return plays.map(({ lastPlayTime, ...play }, index) => {
      const next = plays[index + 1];
      const gap = next ? next.lastPlayTime - lastPlayTime : LAST_PLAY_SEC;
      const playDurationSec = gap > 0 ? Math.min(gap, LONGEST_PLAY_SEC) : null;
      return {
        ...play,
        playedAt: new Date(lastPlayTime * 1000),
        playDurationSec,
        playEndedAt: playDurationSec ? new Date((lastPlayTime + playDurationSec) * 1000) : null,
        sessionFile,
        sessionId,
        sessionKind,
      };
    });
  }
}

/** A list is named by its day: "2025-03-07" gives 20250307. */
export function sessionIdFromFilename(file: string): number | undefined {
  const [, year, month, day] = /^(\d{4})-(\d\d)-(\d\d)$/.exec(basename(file, extname(file)))?.map(Number) ?? [];
  if (!year || !month || !day || month > 12 || day > 31) return undefined;
  return year * 10_000 + month * 100 + day;
}

/** A line that describes a play stands before the one with its path. */
function readPlays(text: string): RawPlay[] {
  const plays: RawPlay[] = [];
  let header: Omit<RawPlay, 'filePath'> | undefined;
  for (const line of text.split('\n').map((line) => line.trim())) {
    if (line.startsWith('#EXTVDJ:')) {
      header = parseExtVdjHeader(line);
    } else if (line && !line.startsWith('#') && header) {
      plays.push({ filePath: line, ...header });
      header = undefined;
    }
  }
  return plays;
}

/** Undefined when the line does not say when the track was played. */
function parseExtVdjHeader(line: string): Omit<RawPlay, 'filePath'> | undefined {
  const lastPlayTime = Number(/<lastplaytime>(\d+)<\/lastplaytime>/.exec(line)?.[1] ?? 0);
  // No date is later than that.
  if (lastPlayTime === 0 || lastPlayTime > 8.64e12) return undefined;
  const artist = /<artist>([^<]+)<\/artist>/.exec(line)?.[1];
  const title = /<title>([^<]+)<\/title>/.exec(line)?.[1];
  return { lastPlayTime, artist, title };
}

/** A day is a gig when enough different tracks ran as long as in a set. */
function classifySessionSorted(plays: readonly Pick<RawPlay, 'filePath' | 'lastPlayTime'>[]): SessionKind {
  const gaps = plays.slice(1).map(({ lastPlayTime }, index) => lastPlayTime - (plays[index]?.lastPlayTime ?? 0));
  const played = gaps.filter((gap) => gap >= SHORTEST_GIG_PLAY_SEC && gap <= LONGEST_PLAY_SEC).length;
  const tracks = new Set(plays.map(({ filePath }) => filePath.toLowerCase()));
  // Nothing follows on the last track, which played as well.
  return played + 1 >= GIG_PLAYS && tracks.size >= GIG_PLAYS ? 'gig' : 'unknown';
}

async function listsBelow(folder: string): Promise<string[]> {
  // Folders that cannot be listed hold nothing that could be read.
  const entries = await listFolder(folder).catch(() => []);
  const lists: string[] = [];
  for (const entry of entries.filter(({ name }) => !name.startsWith('.'))) {
    const path = join(folder, entry.name);
    if (entry.isDirectory()) lists.push(...(await listsBelow(path)));
    else if (entry.isFile() && extname(entry.name).toLowerCase() === '.m3u') lists.push(path);
  }
  return lists;
}
