import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { setTimeout } from 'node:timers/promises';
import { SeratoCrateReader } from '../../main/dj/serato/crate-reader';
import { SeratoMarkers2Reader } from '../../main/dj/serato/markers/markers2-reader';
import { SeratoPaths } from '../../main/dj/serato/serato-paths';
import { systemPlaces } from '../../main/dj/system-places';
import { isDamaged } from './log';
import { nameOf } from './songs';
import { IN_CRATES, placeIn } from './told';
import type { User } from './user';

const PREPARED_IN_FILE = /\.(mp3|flac|aiff?|m4a)$/i;
const WRITE_PATIENCE_MS = 15_000;
const SILENT = { debug() {}, warn() {} };

/** Sets and removes cue points for Serato, and looks whether the file has them. */
export async function setCuePoints(user: User): Promise<void> {
  const prepared = (await user.presentTracks()).filter(
    ({ filePath }) => PREPARED_IN_FILE.test(filePath) && !isDamaged(filePath),
  );
  for (const { id, filePath } of user.some(prepared, 4)) {
    const track = { trackId: id, djAppSlug: 'serato' } as const;
    const [old] = user.some(await user.application.ask('dj:track:get-cue-points-by-app', track), 1);
    if (old && user.chance.happens(0.4))
      await user.application.ask('dj:track:remove-cue-point', { cuePointId: old.id });
    const positionMs = user.chance.whole(0, 3000);
    await user.application.ask('dj:track:add-cue-point', {
      ...track,
      positionMs,
      name: user.chance.pick(['In', 'Öde']),
    });
    const wanted = (await user.application.ask('dj:track:get-cue-points-by-app', track)).map(placeOf).join();
    let found: string | undefined;
    for (const limit = Date.now() + WRITE_PATIENCE_MS; found !== wanted; await setTimeout(100)) {
      if (Date.now() > limit) throw new Error(`Cue points are ${wanted}, and ${found} in the file: ${filePath}`);
      found = (await new SeratoMarkers2Reader(SILENT).readFromFile(filePath))?.cuePoints.map(placeOf).join();
    }
  }
}

const placeOf = ({ index, positionMs }: { index: number; positionMs: number }) => `${index}:${Math.round(positionMs)}`;

/** Deletes tracks that are in crates, and lets others take their places. */
export async function changeCrates(user: User): Promise<void> {
  const tracks = await user.presentTracks();
  const inCrates = tracks.filter(({ crateCount }) => crateCount > 0);
  const deleted = user.some(inCrates, 3);
  // Another song of the same name can stay in the library, and is in none of their crates.
  user.told.doubt(IN_CRATES);
  for (const { id } of deleted) {
    const replacement = user.chance.pick(tracks).id;
    if (deleted.some((track) => track.id === replacement)) continue;
    const tracksOfStep = { deletedTrackId: id, replacementTrackId: replacement };
    const result = await user.application.ask('dj:crates:replace-track', tracksOfStep);
    // A crate still names a song that was moved by hand by its old place.
    const errors = result.errors.filter(({ error }) => !error.startsWith('Track not found in crate'));
    if (errors.length > 0) throw new Error(`Crates: ${JSON.stringify(errors)}`);
    await user.application.ask('track:soft-delete', { trackId: id, deletionSource: 'my_music' });
  }
  await compareCrates(user);
}

/**
 * Each crate must hold in Serato's file what it holds in the library, as far as the tracks are there. They go by their
 * names: the library follows a song that its user moves, and Serato's file does not.
 */
async function compareCrates(user: User): Promise<void> {
  // A restored song is in its crates again once they have been read.
  while ((await user.application.ask('dj:serato:sync-status')).isRunning) await setTimeout(200);
  await user.application.ask('dj:serato:sync');
  const files = new Map((await new SeratoCrateReader(user.home).readAllCrates()).map((crate) => [crate.path, crate]));
  const names = (await user.presentTracks()).map(({ filePath }) => nameOf(filePath));
  // Of several songs with one name, the library cannot tell which of them was moved.
  const known = new Set(names.filter((name) => names.indexOf(name) === names.lastIndexOf(name)));
  const crates = await user.application.ask('dj:crates:get-all');
  for (const { id, path, djAppSlug } of crates) {
    if (djAppSlug !== 'serato') continue;
    const inLibrary = (await user.application.ask('dj:crate:get-tracks', id)).map(({ filePath }) => nameOf(filePath));
    const inFile = new Set(
      files
        .get(path)
        ?.trackPaths.map((track) => nameOf(track))
        .filter((name) => known.has(name)),
    );
    const different = [
      ...inLibrary.filter((track) => known.has(track) && !inFile.has(track)),
      ...[...inFile].filter((track) => !inLibrary.includes(track)),
    ];
    if (different.length > 0) throw new Error(`Crate "${path}" differs from its file: ${different.join(', ')}`);
  }
}

export async function resolveDuplicates(user: User): Promise<void> {
  const scan = await user.application.ask('duplicates:scan-start');
  // The application scans by itself as well.
  if (!scan.success && scan.error === 'Scan already in progress') return;
  if (!scan.success) throw new Error(scan.error);
  const { clusters } = await user.application.ask('duplicates:groups-get', { filters: { status: 'pending' } });
  for (const { groups, tracks } of user.some(clusters, 5)) {
    const shown = tracks.map(({ path }) => path);
    const open = groups.filter(
      ({ track1Path, track2Path }) => shown.includes(track1Path) && shown.includes(track2Path),
    );
    if (open.length === 0) continue;
    const groupId = user.chance.pick(open).id;
    const action = user.chance.pick(['keep_first', 'keep_second', 'keep_second', 'keep_both', 'hide'] as const);
    // It is refused where the track to keep was deleted just before.
    await user.application.ask('duplicates:group-resolve', { groupId, action });
    const [decision] = await user.application.ask('duplicates:action-history', groupId);
    // The kept song has its place in the crates now, also when this is undone.
    if (decision?.deletedTrackPath) user.told.doubt(`\n${nameOf(decision.deletedTrackPath)}`);
    if (decision?.deletedFileId && user.chance.happens(0.4)) {
      const undone = await user.application.ask('duplicates:action-undo', decision.id);
      if (!undone.success) throw new Error(`Not undone: ${undone.message}`);
    }
  }
}

export async function exportList(user: User): Promise<void> {
  const tracks = user.some(await user.presentTracks(), 30);
  if (tracks.length === 0) return;
  const playlistName = `Set ${user.chance.whole(1, 1e6)}`;
  const m3uSavePath = join(user.home, 'Music', `${playlistName}.m3u8`);
  const { results, allSucceeded, summary } = await user.application.ask('dj:export:playlist', {
    ...{ targets: ['serato', 'virtualdj', 'm3u'], playlistName, m3uSavePath },
    tracks: tracks.map(({ filePath, tags }) => ({ filePath, title: tags?.title })),
  });
  if (!allSucceeded) throw new Error(`${summary} ${JSON.stringify(results)}`);
  const lines = (await readFile(results.m3u?.playlistPath ?? m3uSavePath, 'utf8')).split(/\r?\n/);
  const crate = await readCrate(user, playlistName);
  for (const { filePath } of tracks) {
    if (!lines.includes(filePath)) throw new Error(`Not in the exported file: ${filePath}`);
    if (!crate.has(filePath)) throw new Error(`Not in the exported crate: ${filePath}`);
  }
}

/** The paths of the files in a crate that was just exported to Serato. They must stay there. */
export async function readCrate(user: User, name: string): Promise<{ has(filePath: string): boolean }> {
  const paths = new SeratoPaths(user.home, { ...systemPlaces(), home: user.home });
  const crates = await new SeratoCrateReader(user.home).readAllCrates();
  const crate = crates.find(({ path }) => path === name)?.trackPaths;
  if (!crate) throw new Error(`There is no crate "${name}"`);
  for (const track of crate) await user.told.tell(placeIn(name, track), 'there', Promise.resolve());
  return { has: (filePath) => crate.includes(paths.toSeratoPath(filePath)) };
}
