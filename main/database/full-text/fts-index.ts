import type { Database } from 'better-sqlite3';
import type { TrackTags } from '../../../common/library';
import { logger } from '../../logger';
import { cleanFts } from './clean-fts';

type NamingTags = Pick<TrackTags, 'title' | 'artist'>;

/** What the index holds of a track. */
export interface FtsEntry {
  title: string;
  artist: string;
}

/** The track's entry, or none when its tags name neither a title nor an artist: only then the index has no entry. */
export function ftsEntry(tags: NamingTags | null): FtsEntry | undefined {
  // Rows of earlier versions hold a lone artist as a plain text.
  const artist: string | string[] | undefined = tags?.artist;
  const entry = {
    title: cleanFts(textOf(tags?.title)),
    artist: cleanFts(Array.isArray(artist) ? artist.map(textOf).join(' ') : textOf(artist)),
  };
  return entry.title || entry.artist ? entry : undefined;
}

function textOf(value: unknown): string {
  return value === null || value === undefined ? '' : String(value);
}

/** An empty index, in place of the one that may be there. */
export function createFtsIndex(connection: Database): void {
  connection.exec(`
    DROP TRIGGER IF EXISTS tracks_au;
    DROP TRIGGER IF EXISTS tracks_ad;
    DROP TRIGGER IF EXISTS tracks_ai;
    DROP TABLE IF EXISTS tracks_fts;
    CREATE VIRTUAL TABLE tracks_fts USING fts5(
      title, artist, content='', contentless_delete=1, tokenize='unicode61 remove_diacritics 2'
    )`);
}

/** Brings the entries of these tracks in step with their tags. Belongs into the transaction that writes the tags. */
export function writeFtsEntries(connection: Database, tracks: Iterable<{ id: number; tags: NamingTags | null }>): void {
  const write = connection.prepare('INSERT OR REPLACE INTO tracks_fts (rowid, title, artist) VALUES (?, ?, ?)');
  const remove = connection.prepare('DELETE FROM tracks_fts WHERE rowid = ?');
  for (const { id, tags } of tracks) {
    const entry = ftsEntry(tags);
    if (entry) write.run(id, entry.title, entry.artist);
    else remove.run(id);
  }
}

/** Belongs into the transaction that deletes the tracks. */
export function removeFtsEntries(connection: Database, trackIds: Iterable<number>): void {
  const remove = connection.prepare('DELETE FROM tracks_fts WHERE rowid = ?');
  for (const id of trackIds) remove.run(id);
}

/** Makes the index anew from the tags of all tracks, in one transaction. Yields the number of its entries. */
export function rebuildFtsIndex(connection: Database): number {
  return connection.transaction(() => {
    createFtsIndex(connection);
    const insert = connection.prepare('INSERT INTO tracks_fts (rowid, title, artist) VALUES (?, ?, ?)');
    let count = 0;
    for (const page of ftsEntryPages(connection)) {
      for (const { id, title, artist } of page) insert.run(id, title, artist);
      count += page.length;
      logger.info(`Indexed ${count} tracks...`);
    }
    return count;
  })();
}

/** The entries that the index should have, by ascending track id, a thousand tracks at a time. */
export function* ftsEntryPages(connection: Database): Generator<({ id: number } & FtsEntry)[]> {
  const nextPage = connection.prepare<[number], { id: number; tags: string }>(
    'SELECT id, tags FROM tracks WHERE id > ? AND tags IS NOT NULL ORDER BY id LIMIT 1000',
  );
  let rows = nextPage.all(0);
  while (rows.length > 0) {
    yield rows.flatMap(({ id, tags }) => {
      const entry = storedEntry(id, tags);
      return entry ? [{ id, ...entry }] : [];
    });
    rows = nextPage.all(rows[rows.length - 1]?.id ?? Number.MAX_SAFE_INTEGER);
  }
}

/** One unreadable row must not cost the search of all others. */
function storedEntry(id: number, tags: string): FtsEntry | undefined {
  try {
    return ftsEntry(JSON.parse(tags));
  } catch (error) {
    logger.warn(`Failed to index track ${id}:`, error);
    return undefined;
  }
}
