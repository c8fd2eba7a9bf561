import { mkdtempSync, readdirSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { basename, dirname, join } from 'node:path';
import { expect, test, vi } from 'vitest';
import { isWine } from '../../../tests/wine';
import { openTestDatabase } from '../../database/testing';
import { TrackRepository } from '../tracks/track-repository';
import { volumes } from '../volumes/testing';
import { FolderScanner } from './folder-scan';

// As the file systems of macOS, Windows and portable drives do it.
vi.mock('node:fs/promises', async (importOriginal) => {
  const original = await importOriginal<typeof import('node:fs/promises')>();
  const withAnyCapitals = (path: string) => {
    const isThis = (name: string) => name.toLowerCase() === basename(path).toLowerCase();
    return join(dirname(path), readdirSync(dirname(path)).find(isThis) ?? basename(path));
  };
  return {
    ...original,
    access: (path: string) => original.access(withAnyCapitals(path)),
    lstat: (path: string) => original.lstat(withAnyCapitals(path)),
  };
});

// Under wine, a file keeps its capitals.
test.skipIf(isWine)(
  'a file keeps its track, and its pair stays hidden, when only the capitals of its name change',
  async () => {
    const library = openTestDatabase();
    const folder = mkdtempSync(join(tmpdir(), 'harbenlow-folder-'));
    library.run('INSERT INTO folders (id, path) VALUES (1, ?)', [folder]);
    writeFileSync(join(folder, 'song.mp3'), '');
    const scan = () => new FolderScanner(new TrackRepository(), volumes.drives).scanFolder(1, folder);
    await scan();
    const pair = [join(folder, 'other.mp3'), join(folder, 'song.mp3')];
    library.run(
      `INSERT INTO duplicate_hidden (track1Path, track2Path, track1Id, track2Id, reason) VALUES (?, ?, NULL, 1, '')`,
      pair,
    );
    renameSync(join(folder, 'song.mp3'), join(folder, 'Song.mp3'));
    for (let times = 0; times < 2; times += 1) {
      await scan();
      const tracks = library.query('SELECT id, filePath, isMissing FROM tracks');
      expect(tracks).toEqual([{ id: 1, filePath: join(folder, 'Song.mp3'), isMissing: 0 }]);
    }
    const hidden = library.query('SELECT track1Path, track1Id, track2Path FROM duplicate_hidden');
    expect(hidden).toEqual([{ track1Path: join(folder, 'Song.mp3'), track1Id: 1, track2Path: pair[0] }]);
    library.close();
    rmSync(folder, { recursive: true });
  },
);
