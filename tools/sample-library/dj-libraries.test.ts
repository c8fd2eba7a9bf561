/*
 * Makes one collection of 300 tracks in a temporary folder, lets the readers of Serato, VirtualDJ
 * and djay Pro read it back, and compares what they find with the collection in memory. The folder
 * and the collection are made once and shared by the tests, which only read the files. What is
 * expected is worked out from the collection, since the file paths hold a folder name that differs
 * on each run. Each program keeps less than the collection knows, so every test first brings both
 * sides to the same shape.
 */
import { mkdirSync, mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import { DjayProDatabaseReader } from '../../main/dj/djay/library-reader';
import { DjayProPlaylistReader } from '../../main/dj/djay/playlist-reader';
import { SeratoCrateReader } from '../../main/dj/serato/crate-reader';
import { SeratoDatabaseReader } from '../../main/dj/serato/database-reader';
import { SeratoMarkers2Reader } from '../../main/dj/serato/markers/markers2-reader';
import { SeratoPaths } from '../../main/dj/serato/serato-paths';
import { SeratoSessionReader } from '../../main/dj/serato/session-reader';
import { VirtualDJDatabaseReader } from '../../main/dj/virtualdj/database-reader';
import { VirtualDJHistoryReader } from '../../main/dj/virtualdj/history-reader';
import { VirtualDJPlaylistReader } from '../../main/dj/virtualdj/playlist-reader';
import { djayDatabase } from './djay-library';
import { type DjCollection, makeLibraries } from './make-sample';
import { virtualDjFolder } from './virtualdj-library';

// The sample files are made without the code that reads them, so each of these tests a reader on a whole library.

let home: string;
let collection: DjCollection;
beforeAll(() => {
  home = mkdtempSync(join(tmpdir(), 'harbenlow-sample-'));
  mkdirSync(join(home, 'data'));
  // The fixed seed draws the same songs and markers on each run, so a failure can be repeated.
  collection = makeLibraries({ home, tracks: 300, seed: 7 });
});
afterAll(() => rmSync(home, { recursive: true }));

/**
 * These helpers are functions because the collection exists only once `beforeAll` has run. The
 * plays come in the order of the sessions, and nothing is sorted here.
 */
const playsIn = (program: string) =>
  collection.sessions.filter((session) => session.program === program).flatMap(({ plays }) => plays);
/** What every program keeps of a marker. */
const placesOf = (
  cues: { index: number; positionMs: number }[] = [],
  loops: { index: number; startMs: number }[] = [],
) => [
  ...cues.map(({ index, positionMs }) => [index, positionMs]),
  ...loops.map(({ index, startMs }) => [index, startMs]),
];
/**
 * A track that was never prepared stays in the list with no markers, so a reader must still return
 * it, and in the same place.
 */
const prepared = () =>
  collection.tracks.map(({ filePath, preparation }) => [
    filePath,
    placesOf(preparation?.cuePoints, preparation?.loops),
  ]);

it('holds what Serato keeps', async () => {
  const paths = new SeratoPaths(home);
  const tracks = await new SeratoDatabaseReader(home).readTracks();
  // Lists are compared with their order, so the reader must return the tracks as the collection
  // holds them. The database and the crates write paths in different forms, hence `toDatabasePath`
  // here and `toSeratoPath` below.
  expect(tracks.map(({ filePath, title }) => [filePath, title])).toEqual(
    collection.tracks.map(({ filePath, tags }) => [paths.toDatabasePath(filePath), tags.title]),
  );

  const crates = await new SeratoCrateReader(home).readAllCrates();
  // As maps, the crates may come in any order, while the tracks within each crate must keep
  // theirs.
  expect(new Map(crates.map(({ path, trackPaths }) => [path, trackPaths]))).toEqual(
    new Map(
      collection.crates.map(({ names, tracks }) => [
        names.join('/'),
        tracks.map(({ filePath }) => paths.toSeratoPath(filePath)),
      ]),
    ),
  );

  const plays = await new SeratoSessionReader(home).readAllSessions();
  // Sorting by time makes the order in which the sessions were read irrelevant. The expected plays
  // are not sorted, so the collection has to hold them from old to new. `toMatchObject` lets a
  // play have further fields, but the number of plays must agree.
  expect(plays.sort((one, other) => one.playedAt.getTime() - other.playedAt.getTime())).toMatchObject(
    playsIn('serato').map(({ track, playedAt, endedAt, seconds, deck }) => ({
      ...{ filePath: track.filePath, playedAt, playEndedAt: endedAt, playDurationSec: seconds, deckNumber: deck },
      isLoaded: false,
    })),
  );

  const reader = new SeratoMarkers2Reader({ debug: vi.fn(), warn: vi.fn() });
  for (const { filePath, place, preparation } of collection.tracks) {
    // Only tracks that are "here" have a file at `filePath`: those away or missing have none, and
    // a deleted one lies at its `deletedPath`. Without a preparation no markers were written into
    // the file.
    if (place !== 'here' || !preparation) continue;
    const { color: trackColor, isBpmLocked: bpmLock, cuePoints, loops } = preparation;
    // `toEqual` treats a field that is undefined like one that is absent, so a track without a
    // color passes either way.
    expect(await reader.readFromFile(filePath)).toEqual({ trackColor, bpmLock, cuePoints, loops });
  }
});

it('holds what VirtualDJ keeps', async () => {
  const folder = virtualDjFolder(home);
  const tracks = await new VirtualDJDatabaseReader(join(folder, 'database.xml')).readTracks();
  expect(tracks.map(({ filePath, cuePoints, loops }) => [filePath, placesOf(cuePoints, loops)])).toEqual(prepared());
  // Tracks without tags have a title but no comment or tempo, and those never prepared have no
  // color. The reader must leave these undefined, as null would not be equal.
  expect(tracks.map(({ title, comment, tagBpm, color }) => ({ title, comment, tagBpm, color }))).toEqual(
    collection.tracks.map(({ tags, preparation }) => {
      return { title: tags.title, comment: tags.comment, tagBpm: tags.bpm, color: preparation?.color };
    }),
  );

  const playlists = await new VirtualDJPlaylistReader(join(folder, 'MyLists')).readAllPlaylists();
  expect(new Map(playlists.map(({ path, trackPaths }) => [path, trackPaths]))).toEqual(
    new Map(collection.crates.map(({ names, tracks }) => [names.join('/'), tracks.map(({ filePath }) => filePath)])),
  );

  const plays = await new VirtualDJHistoryReader(folder).readAllSessions();
  // Unlike the plays from Serato, these are not sorted, so the reader itself must return them in
  // the order of the collection.
  expect(plays.map(({ filePath, playedAt }) => [filePath, playedAt])).toEqual(
    playsIn('virtualdj').map(({ track, playedAt }) => [track.filePath, playedAt]),
  );
});

it('holds what djay Pro keeps', async () => {
  const reader = new DjayProDatabaseReader(djayDatabase(home));
  await reader.open();
  const tracks = await reader.readTracks();
  const location = { path: djayDatabase(home), type: 'standard', basePath: dirname(djayDatabase(home)) } as const;
  // The playlist reader works on the connection and schema of the first reader, so that one must
  // be open by now and may close only after this.
  const all = await new DjayProPlaylistReader(reader.connection, reader.schema, location).readAllPlaylists();
  // Crates that hold others were written as folders without their tracks, so they cannot be
  // compared with the collection.
  const playlists = all.filter(({ isSmart, isFolder }) => !isSmart && !isFolder);
  reader.close();

  expect(tracks.map(({ filePath, cuePoints, loops }) => [filePath, placesOf(cuePoints, loops)])).toEqual(prepared());
  // Playlists name their tracks by identifier, which this turns back into file paths.
  const paths = new Map(tracks.map(({ zUuid, filePath }) => [zUuid, filePath]));
  const crates = new Map(collection.crates.map(({ names, tracks }) => [names.join('/'), tracks]));
  // The comparison below goes through the playlists that were found, so an empty list would match
  // itself. This check rules that out.
  expect(playlists.length).toBeGreaterThan(10);
  expect(playlists.map(({ trackUuids }) => trackUuids.map((uuid) => paths.get(uuid)))).toEqual(
    playlists.map(({ path }) => crates.get(path)?.map(({ filePath }) => filePath)),
  );
});
