import type { Database } from 'better-sqlite3';
import type { TrackTags } from '../../../common/library';
import { logger } from '../../logger';
import { cleanFts } from './clean-fts';

type NamingTags = Pick<TrackTags, 'title' | 'artist'>;

/** What the index holds of a track. */
interface FtsEntry {
  title: string;
  artist: string;
}

/** The track's entry, or none when its tags name neither a title nor an artist: only then the index has no entry. */
function ftsEntry(tags: NamingTags | null): FtsEntry | undefined {
  const entry = { title: cleanFts(textOf(tags?.title)), artist: cleanFts(textOf(tags?.artist)) };
  return entry.title || entry.artist ? entry : undefined;
}

/** One odd row must not keep the whole index from being made. */
function textOf(value: unknown): string {
  return Array.isArray(value) ? value.join(' ') : String(value ?? '');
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
  // Half the time of bringing all tags here and taking the two names out of them.
  const nextNames = connection
    .prepare<[number], string>(
      `SELECT json_group_array(json_array(id, tags -> '$.title', tags -> '$.artist'))
       FROM (SELECT id, tags FROM tracks WHERE id > ? AND json_valid(tags) ORDER BY id LIMIT 1000)`,
    )
    .pluck();
  for (let lastId = 0; ; ) {
    const names: [id: number, title: string, artist: string[]][] = JSON.parse(nextNames.get(lastId) ?? '[]');
    if (names.length === 0) return;
    const page = [];
    for (const [id, title, artist] of names) {
      const entry = ftsEntry({ title, artist });
      if (entry) page.push({ id, ...entry });
      lastId = id;
    }
    yield page;
  }
}
