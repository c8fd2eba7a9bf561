import type { Database } from 'better-sqlite3';
import { logger } from '../../logger';
import { cleanFts } from '../full-text/clean-fts';
import type { Step } from './migration';

/** The text index as the migrations up to 58 define it; the last one to touch it makes it as it is today. */
export const CREATE_TEXT_INDEX = `
  DROP TABLE IF EXISTS tracks_fts;
  CREATE VIRTUAL TABLE tracks_fts USING fts5(title, artist, content='', tokenize='unicode61 remove_diacritics 2')`;

/** Fills the index from the titled tracks and logs its progress. A track that cannot be indexed is left out. */
export function fillTextIndex(lines: {
  start(found: number): string;
  end(indexed: number, found: number): string;
}): Step {
  return (connection) => {
    const tracks = titledTracks(connection);
    logger.info(lines.start(tracks.length));
    const insert = connection.prepare('INSERT INTO tracks_fts (rowid, title, artist) VALUES (?, ?, ?)');
    let indexed = 0;
    for (const { id, title, artist } of tracks) {
      try {
        insert.run(id, cleanFts(title), cleanFts(artistText(artist)));
        indexed += 1;
      } catch (error) {
        logger.warn(`Failed to index track ${id}: ${error}`);
      }
    }
    logger.info(lines.end(indexed, tracks.length));
  };
}

/** Refilled twice, each time after a change of the rules by which a text is brought into the index. */
export const REBUILD_TEXT_INDEX: Step[] = [
  CREATE_TEXT_INDEX,
  fillTextIndex({
    start: (found) => `Rebuilding FTS index for ${found} tracks...`,
    end: (indexed, found) => `FTS rebuild complete. Indexed ${indexed}/${found} tracks.`,
  }),
];

function titledTracks(connection: Database) {
  return connection
    .prepare<[], { id: number; title: string; artist: string | null }>(
      `SELECT id, CAST(json_extract(tags, '$.title') AS text) AS title, CAST(json_extract(tags, '$.artist') AS text) AS artist
       FROM tracks WHERE json_extract(tags, '$.title') IS NOT NULL`,
    )
    .all();
}

/** SQLite yields a list as JSON text and a lone artist, as early versions kept it, as it is. */
function artistText(artist: string | null): string {
  if (!artist) return '';
  try {
    const value: unknown = JSON.parse(artist);
    return Array.isArray(value) ? value.join(' ') : String(value);
  } catch {
    return artist;
  }
}
