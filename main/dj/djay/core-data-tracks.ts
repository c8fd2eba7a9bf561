import type { Database } from 'better-sqlite3';
import { logger } from '../../logger';
import { systemPlaces } from '../system-places';
import type { DjayProBlobDecoder } from './blob-decoder';
import { type DjayProTrack, trackUuid } from './djay-track';
import { isNumber, isText } from './fields';
import { type DjayProSchema, findColumn } from './library-schema';
import { columnList, quoted, type Row, walkRows } from './rows';
import { resolveFilePath } from './stored-path';

const APPLE_EPOCH_MS = Date.UTC(2001, 0, 1);

/** What is read besides the file and its markers, by the names that djay's versions gave these columns. */
const COLUMNS = [
  ['ZUUID', 'ZID'],
  ['ZTITLE', 'ZNAME'],
  ['ZARTIST', 'ZAUTHOR'],
  ['ZALBUM'],
  ['ZGENRE'],
  ['ZBPM', 'ZTEMPO'],
  ['ZKEY', 'ZMUSICALKEY'],
  ['ZDURATION', 'ZLENGTH', 'ZSONGLENGTH'],
  ['ZDATEADDED', 'ZCREATIONDATE'],
  ['ZLASTPLAYED', 'ZLASTPLAYDATE'],
  ['ZPLAYCOUNT'],
  ['ZISANALYZED', 'ZANALYZED'],
];

/** The tracks of a library that has a table for each kind of record. Fails when none of it can be read. */
export async function readTracksFromCoreData(
  connection: Database,
  schema: DjayProSchema,
  decoder: DjayProBlobDecoder,
): Promise<DjayProTrack[]> {
  const { trackTable, filePathColumn, presetDataColumn } = schema;
  const columns = columnList([
    ...['Z_PK', filePathColumn, presetDataColumn],
    ...COLUMNS.map((names) => findColumn(trackTable, names)),
  ]);
  const sql = `SELECT ${columns} FROM ${quoted(trackTable.name)} WHERE ${quoted(filePathColumn)} IS NOT NULL`;
  const tracks: DjayProTrack[] = [];
  try {
    for await (const row of walkRows(connection, sql)) tracks.push(...tryToParse(row, decoder));
  } catch (error) {
    // What could be read of a damaged library counts.
    if (tracks.length === 0) throw error;
    logger.warn('The djay Pro library is damaged and could be read in part only:', error);
  }
  logger.info(`Parsed ${tracks.length} tracks from djay Pro Core Data database`);
  return tracks;
}

function tryToParse(row: Row, decoder: DjayProBlobDecoder): DjayProTrack[] {
  try {
    return parseTrackRow(row, decoder);
  } catch (error) {
    logger.debug('Failed to parse track row:', error);
    return [];
  }
}

/** Nothing when the row has no path. */
function parseTrackRow([zPk, location, preset, ...values]: Row, decoder: DjayProBlobDecoder): DjayProTrack[] {
  if (!isText(location)) return [];
  const [uuid, title, artist, album, genre, bpm, key, duration, dateAdded, lastPlayed, playCount, isAnalyzed] = values;
  const filePath = resolveFilePath(location, systemPlaces());
  return [
    {
      zPk: Number(zPk),
      zUuid: trackUuid(uuid, zPk),
      filePath,
      title: textOf(title),
      artist: textOf(artist),
      album: textOf(album),
      genre: textOf(genre),
      key: textOf(key),
      bpm: numberOf(bpm),
      duration: numberOf(duration),
      isAnalyzed: isAnalyzed === 1,
      ...decodePreset(preset, filePath, decoder),
      dateAdded: coreDataTimestampToDate(dateAdded),
      lastPlayed: coreDataTimestampToDate(lastPlayed),
      playCount: numberOf(playCount),
    },
  ];
}

function decodePreset(preset: unknown, filePath: string, decoder: DjayProBlobDecoder) {
  try {
    const { cuePoints, loops, trackColor } = decoder.decode(Buffer.isBuffer(preset) ? preset : null, filePath);
    return { cuePoints, loops, trackColor };
  } catch (error) {
    logger.debug(`Failed to decode preset data for ${filePath}:`, error);
    return { cuePoints: [], loops: [] };
  }
}

/** Seconds since the beginning of 2001. */
function coreDataTimestampToDate(timestamp: unknown): Date | undefined {
  return isNumber(timestamp) ? new Date(APPLE_EPOCH_MS + timestamp * 1000) : undefined;
}

/** SQLite may have kept a title such as "99" as a number. */
const textOf = (value: unknown) => (isText(value) || isNumber(value) ? String(value) : undefined);
const numberOf = (value: unknown) => (isNumber(value) ? value : undefined);
