import { existsSync, mkdirSync, readdirSync, readFileSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import { runWithConcurrency } from '../../../common/concurrency';
import { endOf, startChild } from '../../../tests/child';
import { makeFolderOnOtherDevice, makeUserFolder } from '../../../tests/folders';
import { DataSource, installDataSource } from '../../database/data-source';
import { TrackRepository } from '../tracks/track-repository';
import { driveAt, makeTestDeletion, SYSTEM_DRIVE } from './testing';

const SONG = Buffer.alloc(100_000, 'every byte of the song ');
const folders: string[] = [];
afterAll(() => {
  for (const folder of folders) rmSync(folder, { recursive: true, force: true });
});

/** Lets a process do something to the song until the given step. Yields how many there were, if it was not cut off. */
async function live(home: string, scenario: string, step: number): Promise<number | undefined> {
  let steps: number | undefined;
  const child = startChild(`${import.meta.dirname}/interrupted.test-program.ts`, home, scenario, String(step));
  child.on('message', (message) => {
    steps = Number(message);
  });
  await endOf(child);
  return steps;
}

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
  const steps = (await live(makeHome(isAcrossDevices), scenario, 0)) ?? 0;
  expect(steps).toBeGreaterThan(3);
  const homes = Array.from({ length: steps }, () => makeHome(isAcrossDevices));
  const lives = await runWithConcurrency([...homes.entries()], ([index, home]) => live(home, scenario, index + 1), 8);
  expect(lives).toEqual(homes.map(() => undefined));
  for (const home of homes) {
    expect(songsIn(home).some((bytes) => bytes.equals(SONG))).toBe(true);
    await startAgain(home);
    expect(readFileSync(join(home, 'Crate', '01 Track.mp3')).equals(SONG)).toBe(true);
  }
});
