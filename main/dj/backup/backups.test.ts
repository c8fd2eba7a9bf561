/*
 * Runs the three backup services against real files in a temporary folder that is new for each
 * test. A test writes a small library, backs it up, changes or damages something, and then looks
 * at the result, the files on disk or the list of backups. Broken links, a faked clock and a
 * patched copy function bring about the failures that are hard to meet by chance. The backups
 * stand beside the libraries in the same folder, so one removal clears both.
 */
import fs, {
  appendFileSync,
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs';
import { syncBuiltinESMExports } from 'node:module';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import Database from 'better-sqlite3';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { DjayProBackupService } from './djay-pro-backup-service';
import { SeratoBackupService } from './serato-backup-service';
import { VirtualDJBackupService } from './virtualdj-backup-service';

const isWindows = process.platform === 'win32';
let folder: string;
let root: string;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'harbenlow-backup-'));
  // Only the path is set here. The folder does not exist until a service or a test makes it.
  root = join(folder, 'backups');
});
afterEach(() => rmSync(folder, { recursive: true }));

/**
 * Without a text, a file contains its own path, so a copy shows which file it was made from.
 */
function write(path: string, text = path): void {
  mkdirSync(dirname(join(folder, path)), { recursive: true });
  writeFileSync(join(folder, path), text);
}
const read = (path: string) => readFileSync(join(folder, path), 'utf8');

/**
 * Checks for success first, which is what makes the cast of the optional id to a string hold.
 */
async function created(backup: Promise<{ success: boolean; backupId?: string }>): Promise<string> {
  const result = await backup;
  expect(result).toMatchObject({ success: true });
  return result.backupId as string;
}

test('saves what Serato keeps of a drive, two backups of one second apart', async () => {
  const files = ['database V2', 'Subcrates/House.crate', 'History/7.session'];
  // The last two names must stay out of the backup: one has the wrong ending, the other lies a
  // folder too deep.
  for (const name of [...files, 'Subcrates/notes.txt', 'History/Sessions/8.session']) write(`usb/_Serato_/${name}`);
  const backups = new SeratoBackupService(root);
  // Both start at once, and Serato backups are named by the time in whole seconds, so they would
  // usually ask for the same name.
  const ids = await Promise.all(
    ['one', 'two'].map((reason) => created(backups.createBackup(join(folder, 'usb'), reason))),
  );
  expect(new Set(ids).size).toBe(2);
  const manifest = JSON.parse(readFileSync(join(root, ids[0] as string, 'manifest.json'), 'utf8'));
  expect(manifest).toMatchObject({ volumePath: join(folder, 'usb'), reason: 'one' });
  expect(manifest.files.map(({ relativePath }: { relativePath: string }) => relativePath)).toEqual(
    files.map((name) => `_Serato_/${name}`),
  );
  expect(read(`backups/${ids[0]}/_Serato_/database V2`)).toBe('usb/_Serato_/database V2');
});

// Windows makes links only for administrators.
test.skipIf(isWindows)(
  'a file that cannot be copied fails the backup, and no older one is given up for it',
  async () => {
    write('vdj/database.xml');
    // With a limit of one, a second backup that counted as made would push out the first.
    const backups = new VirtualDJBackupService(root, 1);
    const id = await created(backups.createBackup(join(folder, 'vdj'), 'before'));
    mkdirSync(join(folder, 'vdj/MyLists'));
    // A link's target is looked up from the link's own folder. MyLists has no database.xml, so
    // this one leads nowhere.
    symlinkSync('database.xml', join(folder, 'vdj/MyLists/a link'));
    // This link names itself and can never be resolved.
    symlinkSync('Skins', join(folder, 'vdj/Skins'));
    expect(await backups.createBackup(join(folder, 'vdj'), 'now')).toMatchObject({ success: false });
    // An exact match: the older backup is still there, and no draft of the failed one is left
    // beside it.
    expect(readdirSync(root)).toEqual([id]);
    expect(await backups.createBackup(join(folder, 'gone'), 'now')).toMatchObject({
      success: false,
      error: `VirtualDJ folder not found at ${join(folder, 'gone')}`,
    });
  },
);

test('a new backup stays, although the clock has gone back', async () => {
  write('vdj/database.xml');
  const backups = new VirtualDJBackupService(root, 1);
  await created(backups.createBackup(join(folder, 'vdj'), 'before'));
  // The second backup is dated 2001 and so seems older than the first. With a limit of one,
  // pruning by date alone would remove the backup just made. Only Date is faked, so timers go on
  // as usual.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2001, 0) });
  const id = await created(backups.createBackup(join(folder, 'vdj'), 'now')).finally(vi.useRealTimers);
  expect(readdirSync(root)).toContain(id);
});

test('copies a crate again that Serato was writing', async () => {
  write('usb/_Serato_/Subcrates/House.crate', 'half of it');
  const { copyFile } = fs.promises;
  // Works for one call only. The source grows just after it was copied, so that copy is out of
  // date, and the next attempt gets the real function.
  const spy = vi.spyOn(fs.promises, 'copyFile').mockImplementationOnce(async (from, to) => {
    await copyFile(from, to);
    appendFileSync(from, ' and the rest');
  });
  // Modules that import copyFile by name see the spy only after this call. It is needed again
  // after the spy is restored, or they would keep the patched function.
  syncBuiltinESMExports();
  const id = await created(new SeratoBackupService(root).createBackup(join(folder, 'usb'), ''));
  spy.mockRestore();
  syncBuiltinESMExports();
  expect(read(`backups/${id}/_Serato_/Subcrates/House.crate`)).toBe('half of it and the rest');
});

test('restores the oldest backup, and saves what it replaces', async () => {
  write('usb/_Serato_/Subcrates/House.crate', 'old');
  const backups = new SeratoBackupService(root, 2);
  const volume = join(folder, 'usb');
  const oldest = await created(backups.createBackup(volume, 'first'));
  // A folder without a manifest is no backup: it must not be listed, counted or pruned.
  mkdirSync(join(root, 'no backup'));
  write('usb/_Serato_/Subcrates/House.crate', 'new');
  await created(backups.createBackup(volume, 'second'));

  // The restore first saves the present state, a third backup where two are allowed. The oldest is
  // in use at that moment and must not be pruned before it is read.
  expect(await backups.restoreBackup(oldest)).toEqual({ success: true, filesRestored: 1 });
  expect(read('usb/_Serato_/Subcrates/House.crate')).toBe('old');
  const reasons = async () => (await backups.listBackups()).map(({ reason }) => reason);
  expect(await reasons()).toEqual([`Pre-restore safety backup before restoring ${oldest}`, 'second', 'first']);
  // Three backups with a limit of two leave one to remove, and now the oldest may go.
  expect(await backups.pruneBackups()).toBe(1);
  expect(await reasons()).not.toContain('first');
  expect(existsSync(join(root, 'no backup'))).toBe(true);
});

test('brings back a lost folder, and tells when files are missing from the backup', async () => {
  for (const name of ['House', 'Techno']) write(`usb/_Serato_/Subcrates/${name}.crate`);
  const backups = new SeratoBackupService(root);
  const id = await created(backups.createBackup(join(folder, 'usb'), ''));
  // The drive's folder stays while the library in it is gone, so there is nothing to save before
  // the restore.
  rmSync(join(folder, 'usb/_Serato_'), { recursive: true });
  // The manifest still names both crates, which gives one restored of two.
  rmSync(join(root, id, '_Serato_/Subcrates/House.crate'));
  expect(await backups.restoreBackup(id)).toMatchObject({
    success: false,
    filesRestored: 1,
    error: '1 of 2 files could not be restored',
  });
  expect(readdirSync(join(folder, 'usb/_Serato_/Subcrates'))).toEqual(['Techno.crate']);
});

test.each(['../usb', '..', '', 'none'])('knows no backup "%s"', async (id) => {
  // A readable manifest outside the backups makes the first id look like a real backup to code
  // that joins it to the root unchecked.
  write('usb/manifest.json', JSON.stringify({ createdAt: new Date(), sourcePath: folder, files: [] }));
  mkdirSync(root);
  const backups = new VirtualDJBackupService(root);
  expect(await backups.restoreBackup(id)).toMatchObject({ success: false, filesRestored: 0 });
  expect(await backups.deleteBackup(id)).toBe(false);
  expect(existsSync(join(folder, 'usb'))).toBe(true);
});

// Windows replaces no file that a program holds open.
test.skipIf(isWindows)(
  'saves a database that is in use with its latest changes, and restores it without later ones',
  async () => {
    const path = join(folder, 'medialibrary.db');
    const inUse = new Database(path);
    // In this mode new rows go to a file beside the database first. The connection stays open, so
    // copying the main file alone could miss them.
    inUse.pragma('journal_mode = WAL');
    inUse.exec("CREATE TABLE songs (title); INSERT INTO songs VALUES ('Intro')");
    const backups = new DjayProBackupService(root);
    const id = await created(backups.createBackup(path, ''));
    const serato = await new SeratoBackupService(root).createSqliteBackup(path, '');
    // Comes after both backups, so it must be in neither, and the restore must take it away.
    inUse.exec("INSERT INTO songs VALUES ('Outro')");

    const titles = (file: string) => new Database(file).prepare('SELECT title FROM songs').pluck().all();
    expect(titles(serato.success ? serato.backupPath : '')).toEqual(['Intro']);
    expect(titles(path)).toEqual(['Intro', 'Outro']);
    expect(await backups.restoreBackup(id)).toEqual({ success: true, filesRestored: 1 });
    // The restore also removes the files with later changes beside the database. Otherwise the
    // second song could come back.
    expect(titles(path)).toEqual(['Intro']);
    inUse.close();

    // Something that is no database is still saved, as its 11 bytes.
    writeFileSync(path, 'no database');
    expect(await new SeratoBackupService(root).createSqliteBackup(path, '')).toMatchObject({ totalSize: 11 });
  },
);
