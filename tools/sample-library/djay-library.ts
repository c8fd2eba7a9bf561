/*
 * Writes a sample collection as two djay Pro databases, each in a single transaction. The first
 * gets tracks, playlists and play counts in tables, with the markers of a track packed into a
 * binary property list. The second gets one binary record per track. Both derive a track's
 * identifier from its id, so a song has the same one in each. The small helpers at the end encode
 * single values and are shared by the writers above them.
 */
import { mkdirSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { pathToFileURL } from 'node:url';
import SqliteDatabase, { type Database } from 'better-sqlite3';
import createPropertyList from 'bplist-creator';
import { DjayProTimeUtils } from '../../main/dj/djay/conversions';
import type { SampleTrack } from './collection';
import type { SampleCrate } from './crates';
import type { DjCollection } from './make-sample';
import type { Preparation } from './preparation';
import type { SampleSession } from './sessions';

const LIBRARY = join('djay Media Library.djayMediaLibrary', 'MediaLibrary.db');
const APPLE_EPOCH_MS = Date.UTC(2001, 0, 1);

/** Where djay Pro looks first. */
export const djayDatabase = (home: string) => join(home, 'Music', 'djay', LIBRARY);

/**
 * The two kinds of library that djay Pro has had: one with tables for tracks and playlists, where it looks first, and
 * one with all records in a single table, which knows the songs but whose cue points are djay's secret.
 */
export function writeDjayLibraries(home: string, { tracks, crates, sessions }: DjCollection): void {
  writeDatabase(djayDatabase(home), (library) => writeTables(library, tracks, crates, sessions));
  writeDatabase(join(home, 'Library', 'Application Support', 'Algoriddim', LIBRARY), (library) =>
    writeRecords(library, tracks),
  );
}

/**
 * The tables are created without a check for existing ones, so the path must not hold a library
 * yet. The journal mode is set first because SQLite cannot switch to WAL inside a transaction. One
 * transaction for everything spares a commit for each row.
 */
function writeDatabase(path: string, write: (library: Database) => void): void {
  mkdirSync(dirname(path), { recursive: true });
  const library = new SqliteDatabase(path);
  library.pragma('journal_mode = WAL');
  library.transaction(write)(library);
  library.close();
}

function writeTables(library: Database, tracks: SampleTrack[], crates: SampleCrate[], sessions: SampleSession[]): void {
  // `Z_MAX` is the highest key in use, which equals the count because tracks and crates are both
  // numbered from 1.
  library.exec(`
    CREATE TABLE Z_PRIMARYKEY (Z_ENT INTEGER PRIMARY KEY, Z_NAME VARCHAR, Z_SUPER INTEGER, Z_MAX INTEGER);
    INSERT INTO Z_PRIMARYKEY VALUES (1, 'Playlist', 0, ${crates.length}), (3, 'Track', 0, ${tracks.length});
    CREATE TABLE ZTRACK (
      Z_PK INTEGER PRIMARY KEY, ZUUID VARCHAR, ZLOCATION VARCHAR, ZTITLE VARCHAR, ZARTIST VARCHAR, ZALBUM VARCHAR,
      ZGENRE VARCHAR, ZBPM FLOAT, ZKEY VARCHAR, ZDURATION FLOAT, ZDATEADDED TIMESTAMP, ZLASTPLAYED TIMESTAMP,
      ZPLAYCOUNT INTEGER, ZISANALYZED INTEGER, ZUSERDATA BLOB
    );
    CREATE TABLE ZPLAYLIST (
      Z_PK INTEGER PRIMARY KEY, ZUUID VARCHAR, ZNAME VARCHAR, ZPARENT INTEGER, ZISFOLDER INTEGER, ZISSMART INTEGER
    );
    CREATE TABLE ZPLAYLISTITEM (Z_PK INTEGER PRIMARY KEY, ZPLAYLIST INTEGER, ZTRACK INTEGER, ZINDEX INTEGER);`);
  // Keyed by the track object itself, so the sessions must refer to the very objects in `tracks`.
  // Plays in all programs count.
  const plays = new Map<SampleTrack, { count: number; last: Date }>();
  for (const { track, playedAt } of sessions.flatMap((session) => session.plays)) {
    // The play that is met last sets the date, so the sessions have to run from old to new.
    plays.set(track, { count: (plays.get(track)?.count ?? 0) + 1, last: playedAt });
  }
  const addTrack = inserter(library, 'ZTRACK', 15);
  for (const track of tracks) {
    const { id, filePath, tags, addedAt, preparation } = track;
    const played = plays.get(track);
    // Values go in by position: six, six and three make the 15 columns of `ZTRACK`. The location
    // is a URL, in which "TOUR DRIVE" becomes "TOUR%20DRIVE".
    addTrack(
      ...[id, uuid('7', id), pathToFileURL(filePath).href, tags.title, tags.artist?.join(', '), tags.album],
      ...[tags.genre?.[0], tags.bpm, tags.key, tags.duration, appleTime(addedAt), played && appleTime(played.last)],
      ...[played?.count ?? 0, 1, preparation && encodePreset(preparation, filePath)],
    );
  }
  writePlaylists(library, crates);
}

/** Crates that hold others are folders here, and folders have no tracks. */
function writePlaylists(library: Database, crates: SampleCrate[]): void {
  const keys = new Map(crates.map(({ names }, index) => [names.join('/'), index + 1]));
  const parentOf = (names: string[]) => keys.get(names.slice(0, -1).join('/'));
  // Crates at the top add undefined to this set, which does no harm as it is only asked for
  // numbers.
  const folders = new Set(crates.map(({ names }) => parentOf(names)));
  const addPlaylist = inserter(library, 'ZPLAYLIST', 6);
  const addItem = inserter(library, 'ZPLAYLISTITEM', 4);
  for (const [index, { names, tracks }] of crates.entries()) {
    const key = index + 1;
    const isFolder = folders.has(key);
    // `Number` is needed because better-sqlite3 does not bind booleans.
    addPlaylist(key, uuid('8', key), names.at(-1), parentOf(names), Number(isFolder), 0);
    if (isFolder) continue;
    // Without a key of its own, each row gets the next free one from SQLite.
    for (const [place, { id }] of tracks.entries()) addItem(undefined, key, id, place);
  }
}

/** As the system's archiver stores it. */
function encodePreset({ color, firstBeat, cuePoints, loops }: Preparation, filePath: string): Buffer {
  // An archive is a flat list whose objects refer to each other by position. Place 0 is kept for
  // "$null", which stands for no value.
  const objects: unknown[] = ['$null'];
  // `push` returns the new length, so one less is the object's place. Parts are added before what
  // holds them: a single named cue point puts its name at 1, itself at 2 and the list at 3.
  const add = (object: unknown) => ({ UID: objects.push(object) - 1 });
  const list = (elements: object[]) => add({ 'NS.objects': elements.map(add) });
  const time = (positionMs: number) =>
    DjayProTimeUtils.msToSeconds(DjayProTimeUtils.removeMp3Offset(positionMs, filePath));
  const named = (name: string | undefined) => (name ? add(name) : { UID: 0 });
  const root = add({
    cuePoints: list(
      cuePoints.map(({ index, positionMs, name, ...cue }) => {
        // Times and colors stand in the object itself, while the name is a reference. A color that
        // ends in FF8000 becomes 16744448.
        return { index, time: time(positionMs), color: packed(cue.color), comment: named(name), type: 0 };
      }),
    ),
    loops: list(
      loops.map(({ index, startMs, endMs, name, ...loop }) => {
        return { index, startTime: time(startMs), endTime: time(endMs), color: packed(loop.color), name: named(name) };
      }),
    ),
    grid: add({ firstBeatTime: firstBeat, bpm: 0, isLocked: false }),
    ...(color && { color: packed(color) }),
  });
  return createPropertyList({ $version: 100_000, $archiver: 'NSKeyedArchiver', $top: { root }, $objects: objects });
}

/** djay keeps no alpha. */
const packed = (color: string) => Number.parseInt(color.slice(-6), 16);

function writeRecords(library: Database, tracks: SampleTrack[]): void {
  library.exec(`
    CREATE TABLE database2 (rowid INTEGER PRIMARY KEY, collection CHAR, key CHAR, data BLOB, metadata BLOB);
    CREATE UNIQUE INDEX true_primary_key ON database2 (collection, key);`);
  const add = inserter(library, 'database2', 5);
  for (const track of tracks)
    add(undefined, 'localMediaItemLocations', uuid('7', track.id), encodeLocation(track), undefined);
}

/** Every fifth song comes from the Music app. */
function encodeLocation({ id, filePath, tags }: SampleTrack): Buffer {
  // Track 10 gets a bookmark and track 11 a URL. Only the URL is followed by a field name.
  const place =
    id % 5 === 0 ? encodeBookmark(filePath) : Buffer.concat([text(pathToFileURL(filePath).href), text('url')]);
  // Each value comes before the name of its field. Without an artist, both value and name are left
  // out.
  return Buffer.concat([
    Buffer.from('TSAF\x03\0\x03\0\0\0\0\0', 'latin1'),
    ...['ADCMediaItemLocation', uuid('7', id), 'uuid', 'ADCMediaItemTitleID', tags.title, 'title'].map(text),
    ...(tags.artist ? [text(tags.artist.join(', ')), text('artist')] : []),
    ...[double(tags.duration ?? 0), text('duration'), place, Buffer.from('file:///\0\0\0')],
  ]);
}

/** The names of the folders and of the file, each filled up to four bytes. */
function encodeBookmark(filePath: string): Buffer {
  // The path starts with a slash, so the first part is empty and is dropped.
  const names = filePath.split('/').slice(1);
  const entries = names.flatMap((name) => {
    const bytes = Buffer.from(name);
    // The length counts the bytes of the name without the filling. A name of 5 bytes gets 3 more,
    // and one of 4 gets none.
    return [littleEndian(bytes.length), Buffer.of(1, 1, 0, 0), bytes, Buffer.alloc(-bytes.length & 3)];
  });
  const places = [littleEndian(4 * names.length), Buffer.of(1, 6, 0, 0), Buffer.alloc(4 * names.length)];
  return Buffer.concat([Buffer.from('book'), Buffer.alloc(48), ...entries, ...places]);
}

/**
 * The zero byte marks the end, so the value must not contain one.
 */
const text = (value: string) => Buffer.from(`\x08${value}\0`);

function double(value: number): Buffer {
  // The fill leaves 0x13 in the first byte as the mark of the type, and the number overwrites the
  // other eight.
  const bytes = Buffer.alloc(9, 0x13);
  bytes.writeDoubleBE(value, 1);
  return bytes;
}

function littleEndian(value: number): Buffer {
  const bytes = Buffer.alloc(4);
  bytes.writeUInt32LE(value);
  return bytes;
}

/**
 * The table must exist before this is called, as the statement is prepared at once. An array in a
 * template is joined with commas, so 4 columns give "?,?,?,?". Each call must pass exactly that
 * many values; undefined becomes NULL, since better-sqlite3 refuses it, while 0 stays 0.
 */
function inserter(library: Database, table: string, columns: number): (...values: unknown[]) => void {
  const insert = library.prepare(`INSERT INTO ${table} VALUES (${Array(columns).fill('?')})`);
  return (...values) => insert.run(values.map((value) => value ?? null));
}

/**
 * The first digit keeps tracks and playlists apart: track 42 becomes
 * 70000000-0000-4000-8000-000000000042.
 */
const uuid = (kind: string, number: number) => `${kind}0000000-0000-4000-8000-${String(number).padStart(12, '0')}`;
/**
 * Seconds since the start of 2001, so midnight UTC on 2 January 2001 gives 86400.
 */
const appleTime = (date: Date) => (date.getTime() - APPLE_EPOCH_MS) / 1000;
