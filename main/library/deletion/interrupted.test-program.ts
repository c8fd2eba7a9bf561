/**
 * One process of the test with this name: it does something to the song "Crate/01 Track.mp3" in a home folder, which
 * holds the library too, and dies on the way. Should it live on, it tells how many moments there were to die at.
 */
import { renameSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { dieAtStep } from '../../../tests/die-at-step';
import { openTestDatabase } from '../../database/testing';
import { TrackRepository } from '../tracks/track-repository';
import { VolumeRepository } from '../volumes/volume-repository';
import { driveAt, makeTestDeletion, SYSTEM_DRIVE } from './testing';

const [, , home = '', scenario = '', step = ''] = process.argv;
const song = join(home, 'Crate', '01 Track.mp3');
const library = openTestDatabase(home);
const crate = driveAt(join(home, 'Crate'));
let mounted = [SYSTEM_DRIVE, crate];
new VolumeRepository().createOrUpdateVolume(crate);
library.run('INSERT INTO folders (id, path) VALUES (1, ?)', [home]);
library.run('INSERT INTO tracks (id, filePath, isVideo, folderId) VALUES (1, ?, 0, 1)', [song]);
const { fileDeleter, pendingDeletions } = makeTestDeletion(new TrackRepository(), home, () => mounted);

const softDelete = () => fileDeleter.softDelete(1, 'my_music');
const scenarios: Record<string, { prepare?(): unknown; act(): unknown }> = {
  delete: { act: softDelete },
  restore: { prepare: softDelete, act: () => fileDeleter.restoreFile(1) },
  overwrite: {
    async prepare() {
      await softDelete();
      writeFileSync(song, 'another song');
    },
    act: () => fileDeleter.restoreFile(1, { overwrite: true }),
  },
  'a drive returns': {
    async prepare() {
      mounted = [SYSTEM_DRIVE];
      renameSync(join(home, 'Crate'), join(home, 'away'));
      await softDelete();
      renameSync(join(home, 'away'), join(home, 'Crate'));
      mounted = [SYSTEM_DRIVE, crate];
    },
    act: () => pendingDeletions.processAccessible(),
  },
};

const chosen = scenarios[scenario];
await chosen?.prepare?.();
const countSteps = dieAtStep(Number(step));
await chosen?.act();
process.send?.(countSteps(), () => process.exit(0));
