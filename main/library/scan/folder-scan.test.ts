/*
 * Runs FolderScanner over real files in a temporary folder and compares the tracks table of a test
 * database with what lies on the disk. A test usually puts files, scans, changes the disk or the
 * rows, scans again and looks at the rows through `stored`. Tracks that a scan adds are unread;
 * where a test needs them as read, `readAll` has to come between the scans. The table at the end
 * asks `shouldSkipDirectory` directly, without any files.
 */
import {
  mkdirSync,
  mkdtempSync,
  readdirSync,
  renameSync,
  rmSync,
  statSync,
  symlinkSync,
  truncateSync,
  utimesSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join, sep } from 'node:path';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { isWine } from '../../../tests/wine';
import { openTestDatabase } from '../../database/testing';
import { StoppedError } from '../../jobs';
import { logger } from '../../logger';
import { findUnwrittenEdits } from '../tags/unwritten-edits';
import { TrackRepository } from '../tracks/track-repository';
import { volumes } from '../volumes/testing';
import { FolderScanner } from './folder-scan';
import { shouldSkipDirectory } from './skipped-directories';

let database: ReturnType<typeof openTestDatabase>;
let folder: string;
let tracks: TrackRepository;

beforeEach(() => {
  database = openTestDatabase();
  folder = mkdtempSync(join(tmpdir(), 'harbenlow-folder-'));
  // `scan` passes id 1 along with this path. The second row is a folder that is never scanned
  // here.
  database.run('INSERT INTO folders (id, path) VALUES (1, ?), (2, ?)', [folder, '/elsewhere']);
  tracks = new TrackRepository();
});
afterEach(() => {
  database.close();
  rmSync(folder, { recursive: true });
});

/**
 * Each file holds its own name, so it is never empty and its size follows from the name:
 * `again.mp3` has 9 bytes.
 */
function put(...names: string[]): void {
  for (const name of names) {
    mkdirSync(dirname(join(folder, name)), { recursive: true });
    writeFileSync(join(folder, name), name);
  }
}

/**
 * Each call makes a new scanner, so a second scan knows of the first only through the database.
 */
const scan = (options = {}) => new FolderScanner(tracks, volumes.drives).scanFolder(1, folder, options);
/**
 * Cuts off the folder and the separator after it, so that paths compare alike on each platform:
 * `deep\er\B.FLAC` becomes `deep/er/B.FLAC`. Deleted tracks are left out. `unread` is 1 or 0, as
 * SQLite has no booleans.
 */
const stored = () =>
  database
    .query<{ filePath: string; isMissing: number; isVideo: number; unread: number }>(
      'SELECT filePath, isMissing, isVideo, scannedAt IS NULL AS unread FROM tracks WHERE isDeleted = 0 ORDER BY filePath',
    )
    .map((row) => ({ ...row, filePath: row.filePath.slice(folder.length + 1).replaceAll(sep, '/') }));
const names = () => stored().map(({ filePath }) => filePath);
/** As if every file had been read just now. */
function readAll(): void {
  for (const { id, filePath } of database.query<{ id: number; filePath: string }>('SELECT id, filePath FROM tracks'))
    database.run('UPDATE tracks SET scannedAt = ?, fileModifiedAt = ?, tags = ? WHERE id = ?', [
      new Date(),
      new Date(2020, 0, 1),
      JSON.stringify({ title: filePath }),
      id,
    ]);
  // The files get the very time that the rows hold. The next scan finds a difference of 0 ms,
  // within its tolerance of 1000, and takes none of them for modified.
  for (const name of names()) utimesSync(join(folder, name), 0, new Date(2020, 0, 1));
}

describe('a folder scan', () => {
  it('takes music wherever it lies, but nothing that is hidden, linked or not the user’s', async () => {
    // Extensions count in any case and after several dots. The quotes, `%` and `_` would show a
    // path that gets into a query as text or as a pattern.
    put('a.mp3', 'deep/er/B.FLAC', 'film.MOV', 'Wait....mp3', 'ünï “q” %_.ogg', 'Deleted/c.wav');
    // None of these may be added. `Deleted` is passed over only inside `Harbenlow`, which is why
    // `Deleted/c.wav` above counts.
    put(
      '.hidden.mp3',
      '.git/x.mp3',
      'notes.txt',
      'node_modules/x.mp3',
      '$RECYCLE.BIN/x.mp3',
      'Harbenlow/Deleted/x.mp3',
    );
    // Wine has no links.
    if (!isWine) symlinkSync(join(folder, 'a.mp3'), join(folder, 'link.mp3'));

    expect(await scan()).toEqual({ added: 6, misnamed: [], onlineOnly: 0 });

    // Both sides are sorted here, so the order that the database gives does not matter.
    expect(names().sort()).toEqual(
      ['Deleted/c.wav', 'Wait....mp3', 'a.mp3', 'deep/er/B.FLAC', 'film.MOV', 'ünï “q” %_.ogg'].sort(),
    );
    expect(stored().find(({ isVideo }) => isVideo)?.filePath).toBe('film.MOV');
    // The second scan must find each path again exactly as it was stored, or the files would count
    // as new.
    expect(await scan()).toMatchObject({ added: 0 });
  });

  // On Windows, every name is a text.
  it.skipIf(process.platform === 'win32')('names files and folders whose names it cannot read', async () => {
    vi.spyOn(logger, 'warn').mockReturnValue();
    // In Latin-1, `é` is the single byte E9, which is no valid UTF-8 before a dot. Passing a
    // Buffer keeps Node from encoding the name itself.
    const latin1 = (name: string) => Buffer.from(join(folder, name), 'latin1');
    writeFileSync(latin1('Café.mp3'), '');
    mkdirSync(latin1('Été'));
    // The replacement character is valid UTF-8 when it really stands in a name. This file must be
    // added, though its name looks like the misread ones.
    put('\ufffd.mp3');
    const { added, misnamed } = await scan();
    expect(added).toBe(1);
    // Each byte that cannot be decoded turns into one replacement character, so `Été` shows two of
    // them around the `t`.
    expect(misnamed.map((path) => path.slice(folder.length + 1)).sort()).toEqual(['Caf\ufffd.mp3', '\ufffdt\ufffd']);
  });

  it('removes the copies that a killed application has left behind', async () => {
    // `timeOrigin` is the moment at which the process started. Set a second ahead, it makes the
    // files that are put next older than the application, as if an earlier run had left them.
    const start = vi.spyOn(performance, 'timeOrigin', 'get').mockReturnValue(Date.now() + 1000);
    put('.harbenlow-old', 'deep/.harbenlow-old.mp3', 'deep/.other');
    await scan();
    expect(readdirSync(join(folder, 'deep'))).toEqual(['.other']);
    // With the real start back, the next copy is younger than the process and has to stay.
    start.mockRestore();
    put('.harbenlow-in-use');
    await scan();
    expect(readdirSync(folder).sort()).toEqual(['.harbenlow-in-use', 'deep']);
  });

  it('marks what is gone, and has read again what came back or was replaced in the meantime', async () => {
    put('gone.mp3', 'same.mp3', 'older.mp3', 'back.mp3', 'edited away.mp3');
    await scan();
    readAll();
    // With this extension the file is no music, so the scan misses it. Renaming keeps its
    // modification time, so it can come back unchanged.
    renameSync(join(folder, 'back.mp3'), join(folder, 'back.hidden'));
    renameSync(join(folder, 'edited away.mp3'), join(folder, 'edited away.hidden'));
    rmSync(join(folder, 'gone.mp3'));
    // An earlier time counts as a change too, as when an older copy replaces the file: the scan
    // compares the absolute difference.
    utimesSync(join(folder, 'older.mp3'), 0, new Date(2010, 0, 1));
    await scan();
    expect(stored().filter(({ isMissing }) => isMissing)).toHaveLength(3);
    expect(stored().filter(({ unread }) => unread)).toMatchObject([{ filePath: 'older.mp3' }]);

    renameSync(join(folder, 'back.hidden'), join(folder, 'back.mp3'));
    renameSync(join(folder, 'edited away.hidden'), join(folder, 'edited away.mp3'));
    // The row still holds the time from 2020. A track that comes back is compared like the others,
    // so this one is both restored and marked unread.
    utimesSync(join(folder, 'edited away.mp3'), 0, new Date(2021, 0, 1));
    await scan();
    expect(stored().filter(({ isMissing }) => isMissing)).toMatchObject([{ filePath: 'gone.mp3' }]);
    // Nothing reads tags in this test, so `older.mp3` is still unread from the scan before.
    expect(stored().filter(({ unread }) => unread)).toMatchObject([
      { filePath: 'edited away.mp3' },
      { filePath: 'older.mp3' },
    ]);
  });

  // Windows gives each file its room, written or not.
  it.skipIf(process.platform === 'win32')(
    'leaves songs online that are nowhere else, and counts the new ones',
    async () => {
      put('known.mp3', 'here.mp3');
      await scan();
      readAll();
      vi.spyOn(process, 'platform', 'get').mockReturnValue('darwin');
      // A size, and no room that it takes up.
      for (const name of ['known.mp3', 'new.mp3']) {
        writeFileSync(join(folder, name), '');
        // Makes a sparse file of 100,000 bytes without data. This also gives `known.mp3` a new
        // modification time, yet it must stay read: the scan drops online-only files before it
        // compares times.
        truncateSync(join(folder, name), 100_000);
      }
      // `new.mp3` is counted but not stored. `known.mp3` is in the library already, so it is not
      // counted.
      expect(await scan()).toMatchObject({ added: 0, onlineOnly: 1 });
      vi.restoreAllMocks();
      expect(stored()).toMatchObject([
        { filePath: 'here.mp3', isMissing: 0, unread: 0 },
        { filePath: 'known.mp3', isMissing: 0, unread: 0 },
      ]);
    },
  );

  it('leaves all tracks as they are when the drive drops out on the way', async () => {
    put('a.mp3', 'b.mp3');
    await scan();
    const info = await tracks.getTracksScanInfo(1);
    // The scan asks for this after it has checked access and before it walks the tree, so the
    // folder vanishes just between the two. The rows are fetched beforehand, as the mock replaces
    // the method that would get them.
    vi.spyOn(tracks, 'getTracksScanInfo').mockImplementation(async () => {
      renameSync(folder, `${folder}.away`);
      return info;
    });
    // Both files now answer as not found. Only the last look at the folder itself shows that the
    // drive is gone, and the scan then drops its list of missing tracks.
    await scan();
    renameSync(`${folder}.away`, folder);
    expect(stored().some(({ isMissing }) => isMissing)).toBe(false);
  });

  it('does not read modification times when told so', async () => {
    put('a.mp3');
    await scan();
    readAll();
    // Far from the time in the row: without the option, this track would be marked unread.
    utimesSync(join(folder, 'a.mp3'), 0, new Date());
    await scan({ skipModificationCheck: true });
    expect(stored()[0]?.unread).toBe(0);
  });

  it('keeps what it has found when it is cancelled, and writes no status', async () => {
    put('gone.mp3');
    await scan();
    rmSync(join(folder, 'gone.mp3'));
    // The scan stores new files in groups of 1000. The first group is in the database before the
    // stop, and the other 500 would only follow at the end.
    put(...Array.from({ length: 1500 }, (_, index) => `${index}.mp3`));
    const stop = new AbortController();
    // A report comes after 100 files at the latest, so the scan is stopped by file 1300.
    const onProgress = ({ filesFound }: { filesFound: number }) => {
      if (filesFound > 1200) stop.abort(new StoppedError());
    };
    await expect(scan({ onProgress, signal: stop.signal })).rejects.toThrow(StoppedError);
    expect(stored().length).toBeGreaterThanOrEqual(1000);
    expect(stored().length).toBeLessThan(1500);
    // `gone.mp3` is not marked either, as missing tracks are stored only after the whole walk.
    expect(stored().some(({ isMissing }) => isMissing)).toBe(false);
  });

  it('fails on a folder that is not there', async () => {
    const failing = new FolderScanner(tracks, volumes.drives).scanFolder(1, '/not/there');
    await expect(failing).rejects.toThrow('Folder does not exist or is not accessible: /not/there');
  });

  it('brings a deleted song back that was downloaded again, unless its deletion still waits for the drive', async () => {
    put('again.mp3', 'waiting.mp3');
    await scan();
    readAll();
    const [again, waiting] = database.query<{ id: number }>('SELECT id FROM tracks ORDER BY filePath');
    // The files stay on the disk, so for the next scan they look like songs that were downloaded
    // again.
    database.run('UPDATE tracks SET isDeleted = 1');
    database.run(
      `INSERT INTO metadata_change_log (trackId, filePath, field, newValue, batchId, source, fileWriteStatus)
      SELECT id, filePath, 'title', '"Mine"', 'batch', 'manual', 'pending' FROM tracks`,
    );
    database.run(
      `INSERT INTO metadata_change_log
        (trackId, filePath, field, newValue, batchId, source, fileWriteStatus, fileWrittenAt)
      SELECT id, filePath, 'album', '"Mine"', 'batch', 'manual', 'written', ? FROM tracks WHERE id = ?`,
      [new Date(), again?.id ?? 0],
    );
    // Only the state of the deletion differs: done for `again.mp3`, still waiting for
    // `waiting.mp3`.
    for (const [id, status] of [
      [again?.id, 'completed'],
      [waiting?.id, 'pending'],
    ] as [number, string][]) {
      const row = [id, 'old', 'new', 'my_music', new Date()];
      const { lastInsertRowid } = database.run(
        'INSERT INTO deleted_files (trackId, originalPath, deletedPath, deletionSource, deletedAt) VALUES (?, ?, ?, ?, ?)',
        row,
      );
      database.run(
        'INSERT INTO pending_file_deletions (trackId, deletedFileId, originalPath, deletedPath, status) VALUES (?, ?, ?, ?, ?)',
        [id, lastInsertRowid, 'old', 'new', status],
      );
    }

    // A track that is brought back counts as added, though its row is an old one.
    expect(await scan()).toMatchObject({ added: 1 });

    expect(stored()).toMatchObject([{ filePath: 'again.mp3', unread: 1 }]);
    expect(database.query('SELECT * FROM deleted_files')).toHaveLength(2);
    const edits = database.query<{ fileWriteStatus: string; isReverted: number }>(
      'SELECT * FROM metadata_change_log ORDER BY filePath, id',
    );
    // In order: title and album of `again.mp3`, then the title of `waiting.mp3`. The pending edit
    // of the song that came back is skipped, and that of the waiting one is left as it was.
    expect(edits.map(({ fileWriteStatus }) => fileWriteStatus)).toEqual(['skipped', 'written', 'pending']);
    // Nothing of the old file's edits gets into the new one: neither by reading that nor by an undo.
    expect(findUnwrittenEdits(database, [{ id: again?.id ?? 0, fileModifiedAt: new Date(2010, 0, 1) }])).toEqual(
      new Map(),
    );
    expect(edits.map(({ isReverted }) => isReverted)).toEqual([1, 1, 0]);

    // Only taken out of the Deleted folder by hand, it is the same file.
    const { size } = statSync(join(folder, 'again.mp3'));
    database.run('UPDATE metadata_change_log SET isReverted = 0');
    // The size recorded at the deletion now equals that of the file on the disk. This is what
    // tells the same file from a new download, so its edits stay valid.
    database.run('UPDATE deleted_files SET fileSize = ?', [size]);
    database.run('UPDATE tracks SET isDeleted = 1');
    await scan();
    expect(database.query('SELECT * FROM metadata_change_log WHERE isReverted = 1')).toEqual([]);
  });
});

// The name counts in any case, but `Deleted` only below `Harbenlow`, and a photo library only on
// macOS.
it.each([
  ['Photos.photoslibrary', '', 'darwin', true],
  ['Photos.photoslibrary', '', 'linux', false],
  ['DELETED', 'Harbenlow', 'linux', true],
  ['Deleted', 'Music', 'linux', false],
  ['System Volume Information', '', 'win32', true],
] as const)('passes over the directory %s in "%s" on %s: %s', (name, parent, platform, expected) => {
  expect(shouldSkipDirectory(name, parent, platform)).toBe(expected);
});
