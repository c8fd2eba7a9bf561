/*
 * Turns the records of the table `database2` into tracks. One collection is chosen, and its name
 * goes to a row walk together with a function that decodes one record; the walk appends to an
 * array that the exported function owns. So a record that fails costs only itself, and a walk that
 * breaks off keeps the tracks added before it.
 */
import type { Database } from 'better-sqlite3';
import { logger } from '../../logger';
import { systemPlaces } from '../system-places';
import type { DjayProBlobDecoder, DjayProMediaItemFields } from './blob-decoder';
import { type DjayProTrack, trackUuid } from './djay-track';
import { walkRows } from './rows';
import { resolveFilePath } from './stored-path';
import { readTsafFields } from './tsaf-archive';

/** The tracks of a library that keeps all records in one table: those that could be read when it is damaged. */
export async function readTracksFromYapDb(connection: Database, decoder: DjayProBlobDecoder): Promise<DjayProTrack[]> {
  const tracks: DjayProTrack[] = [];
  try {
    // Asks only whether the collection has a row: one without rows counts as missing, and the next
    // is tried.
    const firstOf = connection.prepare('SELECT rowid FROM database2 WHERE collection = ? LIMIT 1');
    if (firstOf.get('localMediaItemLocations')) {
      const read = (data: Buffer) => parseLocation(data, decoder);
      await addTracks(tracks, connection, { collection: 'localMediaItemLocations', name: 'YapDB location data', read });
    } else if (firstOf.get('mediaItems')) {
      logger.warn('Only mediaItems collection found - file paths may be missing');
      const read = (data: Buffer) => decoder.decodeYapDbMediaItem(data);
      await addTracks(tracks, connection, { collection: 'mediaItems', name: 'YapDB data', read });
    } else {
      logger.warn('Could not find media items or locations in YapDatabase');
    }
  } catch (error) {
    logger.error('Failed to read tracks from YapDatabase:', error);
  }
  logger.info(`Parsed ${tracks.length} tracks from djay Pro YapDatabase`);
  return tracks;
}

interface Source {
  collection: string;
  /** As the log calls it. */
  name: string;
  read(data: Buffer): DjayProMediaItemFields | undefined;
}

async function addTracks(tracks: DjayProTrack[], connection: Database, { collection, name, read }: Source) {
  const sql = 'SELECT rowid, key, data FROM database2 WHERE collection = ?';
  for await (const [rowId, key, data] of walkRows(connection, sql, collection)) {
    try {
      // Anything but bytes, and a record that decodes to nothing, ends up as an empty object and
      // is then skipped for want of a path.
      const { filePath, ...fields } = (Buffer.isBuffer(data) && read(data)) || {};
      if (!filePath) continue;
      // Decoded fields override the three defaults, but the last three entries come after them and
      // win. Row 12 with an empty key gets the name `djay-12`.
      tracks.push({
        isAnalyzed: false,
        cuePoints: [],
        loops: [],
        ...fields,
        zPk: Number(rowId),
        zUuid: trackUuid(key, rowId),
        filePath: resolveFilePath(filePath, systemPlaces()),
      });
    } catch (error) {
      logger.debug(`Failed to decode ${name} for ${key}:`, error);
    }
  }
}

/** Where a song lies. Its cue points are not kept there. */
function parseLocation(data: Buffer, decoder: DjayProBlobDecoder): DjayProMediaItemFields | undefined {
  if (decoder.isSecureCodingArchive(data)) return readTsafFields(data);
  const fields = decoder.decodeYapDbMediaItem(data);
  return fields && { ...fields, cuePoints: [], loops: [] };
}
