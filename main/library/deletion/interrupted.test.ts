/*
 * Cuts a deletion, a restore or the move for a returning drive short in a process of its own, and
 * checks the home folder each such process leaves behind. A complete copy of the song has to be on
 * disk right after the cut. The services then run over the same library, and the song must end up
 * at its old place.
 */
import { existsSync, mkdirSync, readdirSync, readFileSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import { cutOffAnywhere } from '../../../tests/cut-off';
import { makeFolderOnOtherDevice, makeUserFolder } from '../../../tests/folders';
import { DataSource, installDataSource } from '../../database/data-source';
import { TrackRepository } from '../tracks/track-repository';
import { driveAt, makeTestDeletion, SYSTEM_DRIVE } from './testing';

const PROGRAM = `${import.meta.dirname}/interrupted.test-program.ts`;
/**
 * Differs from the "another song" that the overwrite scenario puts at the old place, so comparing
 * bytes tells the two apart.
 */
const SONG = Buffer.alloc(100_000, 'every byte of the song ');
const folders: string[] = [];
afterAll(() => {
  for (const folder of folders) rmSync(folder, { recursive: true, force: true });
});

/**
 * The link puts the Deleted folder on another device, where a plain rename fails and the bytes
 * must be copied. Without such a device the home stays on one, and the case runs like its
 * counterpart.
 */
function makeHome(isAcrossDevices: boolean): string {
  const home = makeUserFolder();
  folders.push(home);
  mkdirSync(join(home, 'Crate'));
  writeFileSync(join(home, 'Crate', '01 Track.mp3'), SONG);
  mkdirSync(join(home, 'Music'));
  const otherDevice = isAcrossDevices && makeFolderOnOtherDevice();
  if (!otherDevice) return home;
  folders.push(otherDevice);
  symlinkSync(otherDevice, join(home, 'Music', 'Harbenlow'));
  return home;
}

/**
 * A cut can come before the Deleted folder exists, hence the filter.
 */
const songsIn = (home: string) =>
  [join(home, 'Crate'), join(home, 'Music', 'Harbenlow', 'Deleted')]
    .filter((folder) => existsSync(folder))
    .flatMap((folder) => readdirSync(folder).map((name) => readFileSync(join(folder, name))));

/** What the next start does, and then the user. */
async function startAgain(home: string): Promise<void> {
  const dataSource = new DataSource(join(home, 'harbenlow.db'));
  dataSource.open();
  installDataSource(dataSource);
  const tracks = new TrackRepository();
  const services = makeTestDeletion(tracks, home, () => [SYSTEM_DRIVE, driveAt(join(home, 'Crate'))]);
  const { deletedFiles, pendingDeletions, reconciliation, fileDeleter } = services;
  await pendingDeletions.processAccessible();
  await reconciliation.reconcile();
  // Empty if no deletion was recorded or the restore had finished. Overwriting is needed where
  // another song holds the old place, which would otherwise yield a conflict.
  for (const { id } of deletedFiles.findWithPagination({}).items)
    expect(await fileDeleter.restoreFile(id, { overwrite: true })).toEqual({ success: true });
  expect(tracks.getTrackById(1)).toMatchObject({ isDeleted: false, isMissing: false });
  dataSource.destroy();
}

test.each([
  ['delete', false],
  ['delete', true],
  ['restore', false],
  ['restore', true],
  ['overwrite', false],
  ['overwrite', true],
  ['a drive returns', false],
  ['a drive returns', true],
])('%s, cut off at any moment, loses no song (across devices: %s)', async (scenario, isAcrossDevices) => {
  const { homes, survivals } = await cutOffAnywhere(PROGRAM, () => makeHome(isAcrossDevices), scenario);
  expect(survivals).toBe(0);
  for (const home of homes) {
    // Looked at before the restart, which moves files itself. One whole copy is enough, as half a
    // copy may lie beside it.
    expect(songsIn(home).some((bytes) => bytes.equals(SONG))).toBe(true);
    await startAgain(home);
    expect(readFileSync(join(home, 'Crate', '01 Track.mp3')).equals(SONG)).toBe(true);
  }
});
