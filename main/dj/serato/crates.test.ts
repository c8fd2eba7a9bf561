/*
 * Runs the crate writer and reader on real files in a temporary folder. Before each test comes a
 * new home with an empty `_Serato_/Subcrates`, a writer for it and a backup mock that succeeds.
 * The helpers build crates record by record without the writer, and the expected bytes come from
 * the same helpers. Most checks on written crates therefore compare the whole file, so a lost
 * record or a changed order fails the test.
 */
import { mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, truncateSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import Database from 'better-sqlite3';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { bytes, tlv, u32, utf16 } from '../../../tests/tag-bytes';
import { logger } from '../../logger';
import type { SystemPlaces } from '../system-places';
import { placesOn } from '../testing';
import { SeratoCrateReader } from './crate-reader';
import { SeratoCrateWriter } from './crate-writer';
import { seratoSqlitePath } from './serato-folders';

let home: string;
let folder: string;
let places: SystemPlaces;
let writer: SeratoCrateWriter;
/**
 * Shared by the whole file, so its calls and answers must be reset before each test.
 */
const createBackup = vi.fn();
beforeEach(() => {
  vi.spyOn(logger, 'warn').mockReturnValue();
  vi.spyOn(logger, 'error').mockReturnValue();
  home = mkdtempSync(join(tmpdir(), 'harbenlow-crates-'));
  folder = join(home, '_Serato_', 'Subcrates');
  mkdirSync(folder, { recursive: true });
  places = placesOn('linux', home);
  // The reset also drops the failing answer that the test of refusals sets; without it, later
  // tests would start with a full disk.
  createBackup.mockReset().mockResolvedValue({ success: true });
  writer = new SeratoCrateWriter(home, { createBackup }, places);
});
afterEach(() => {
  vi.restoreAllMocks();
  rmSync(home, { recursive: true });
});

const text = (tag: string, value: string) => tlv(tag, utf16(value));
/**
 * Further records go behind the path, inside the same `otrk` entry.
 */
const track = (path: string, ...more: Buffer[]) => tlv('otrk', text('ptrk', path), ...more);
const column = (name: string, width = 250) => tlv('ovct', text('tvcn', name), tlv('tvcw', u32(width)));
/**
 * Stands at the start of each crate that `crate` writes. An edit must leave it alone, so the
 * expected bytes begin with it too.
 */
const HEAD = bytes(text('vrsn', '1.0/Serato ScratchLive Crate'), tlv('osrt', text('tvcn', 'song'), tlv('brev', 0)));
const crate = (name: string, ...entries: Buffer[]) => {
  const file = join(folder, `${name}.crate`);
  writeFileSync(file, bytes(HEAD, ...entries));
  return file;
};

it('reads the crates with their places in the tree', async () => {
  // The empty `otrk` has no path and must be skipped, and the column between the tracks must not
  // end the reading.
  crate('Techno', track('Music/a.mp3'), tlv('otrk'), column('song'), track('Music/b.mp3'));
  // Each `%%` in a file name is one step down the tree: this one is "Late" with the parent
  // "House/Deep".
  crate('House%%Deep%%Late', track('Music/a.mp3'));
  // Without its last three bytes the second track is incomplete, so only `a.mp3` is expected from
  // this crate.
  writeFileSync(join(folder, 'Cut.crate'), bytes(HEAD, track('a.mp3'), track('b.mp3')).subarray(0, -3));
  // What macOS leaves on drives of other systems, and what is no crate.
  for (const name of ['._Techno.crate', 'Upper.CRATE']) writeFileSync(join(folder, name), 'x');
  // A folder with the ending of a crate must neither be listed nor make the reading fail.
  mkdirSync(join(folder, 'Folder.crate'));

  const crates = await new SeratoCrateReader(home).readAllCrates();

  // Sorted on both sides, so the test does not depend on the order in which the reader finds the
  // files.
  expect(crates.map(({ path, name, parentPath, trackPaths }) => [path, name, parentPath, trackPaths]).sort()).toEqual([
    ['Cut', 'Cut', null, ['a.mp3']],
    ['House/Deep/Late', 'Late', 'House/Deep', ['Music/a.mp3']],
    ['Techno', 'Techno', null, ['Music/a.mp3', 'Music/b.mp3']],
  ]);
  expect(await new SeratoCrateReader(join(home, 'none')).readAllCrates()).toEqual([]);
});

/**
 * The extra record shows whether an entry keeps its other content when its path changes.
 */
const A = track('Music/a.mp3', tlv('ucol', 7));
const [B, C] = [track('Music/b.mp3'), track('Music/c.mp3')];

// Each row holds an edit, the entries expected behind `HEAD` and the reason given to the backup.
// The edits are functions because the table is built before `beforeEach` has set `writer` and
// `folder`. Position 9 lies beyond the two tracks, so that track lands at the very end, behind the
// column. The swap must look up both old paths at once: done one after the other, a to b and then
// b to a would leave two entries for a.
it.each([
  [
    'another path',
    () => writer.updateTrackPath(join(folder, 'x.crate'), '/Music/a.mp3', 'D:\\Music\\new.mp3'),
    [track('Music/new.mp3', tlv('ucol', 7)), B, column('song')],
    'Updating track path in x.crate',
  ],
  [
    'one track less',
    () => writer.removeTrack(join(folder, 'x.crate'), '/Music/b.mp3'),
    [A, column('song')],
    'Removing track from x.crate',
  ],
  [
    'a first track',
    () => writer.addTrack(join(folder, 'x.crate'), '/Music/new.mp3', 0),
    [track('Music/new.mp3'), A, B, column('song')],
    'Adding track to x.crate',
  ],
  [
    'a last track',
    () => writer.addTrack(join(folder, 'x.crate'), '/Music/new.mp3', 9),
    [A, B, column('song'), track('Music/new.mp3')],
    'Adding track to x.crate',
  ],
  [
    'two tracks in each other’s place',
    () =>
      writer.changeCrate(join(folder, 'x.crate'), [
        {
          replace: new Map([
            ['/Music/a.mp3', '/Music/b.mp3'],
            ['/Music/b.mp3', '/Music/a.mp3'],
          ]),
        },
      ]),
    [track('Music/b.mp3', tlv('ucol', 7)), track('Music/a.mp3'), column('song')],
    'Updating x.crate',
  ],
])('gives a crate %s and leaves every other byte', async (_case, edit, expected, reason) => {
  const file = crate('x', A, B, column('song'));
  expect(await edit()).toMatchObject({ success: true, verified: true });
  expect(readFileSync(file)).toEqual(bytes(HEAD, ...expected));
  expect(createBackup).toHaveBeenCalledExactlyOnceWith(home, reason);
  // No temporary file may stay beside the crate.
  expect(readdirSync(folder)).toEqual(['x.crate']);
});

it('makes many changes at once, each on the state that the last one left', async () => {
  const file = crate('x', A, B, C);
  // Traced from a, b, c: removing b leaves a, c; adding b gives a, c, b; c is there already, so
  // nothing is added; b becomes d; the last removal finds no b. That makes the counts 1, 1, 0, 1,
  // 0, and a slash at the start of a path makes no difference.
  const changes = [
    { remove: 'Music/b.mp3' },
    { add: '/Music/b.mp3' },
    { add: '/Music/c.mp3' },
    { replace: new Map([['/Music/b.mp3', '/Music/d.mp3']]) },
    { remove: '/Music/b.mp3' },
  ];
  expect(await writer.changeCrate(file, changes, { skipBackup: true })).toEqual({
    success: true,
    verified: true,
    counts: [1, 1, 0, 1, 0],
  });
  expect(readFileSync(file)).toEqual(bytes(HEAD, A, C, track('Music/d.mp3')));
  expect(createBackup).not.toHaveBeenCalled();
});

it('refuses what it cannot do safely, and leaves the crate as it is', async () => {
  const file = crate('x', A);
  const content = readFileSync(file);
  // The backup still succeeds here, so these answers come from the checks of paths and names.
  // `C:\Music\a.mp3` counts as the stored `Music/a.mp3`, and neither a name nor a parent may lead
  // out of the folder.
  const refusals = [
    await writer.addTrack(file, 'C:\\Music\\a.mp3'),
    await writer.removeTrack(file, '/Music/b.mp3'),
    await writer.updateTrackPath(file, '/Music/b.mp3', '/Music/c.mp3'),
    await writer.createCrate('../../x', []),
    await writer.createCrate('x', [], 'House%%..\\..'),
  ];
  // From here on each backup fails. Both the removal and the overwriting of the existing crate "x"
  // must then stop before they write.
  createBackup.mockResolvedValue({ success: false, error: 'disk full' });
  refusals.push(await writer.removeTrack(file, '/Music/a.mp3'), await writer.createCrate('x', []));
  expect(refusals.map(({ error }) => error)).toEqual([
    'Track already exists in crate: C:\\Music\\a.mp3',
    'Track not found in crate: /Music/b.mp3',
    'Track path not found in crate: /Music/b.mp3',
    'No crate can be named "../../x"',
    'No crate can be named "x"',
    'Backup failed: disk full',
    'Backup failed: disk full',
  ]);
  expect(readFileSync(file)).toEqual(content);

  // Cuts into the only track. An edit must refuse such a file rather than write back just the part
  // that it could read.
  const cut = content.subarray(0, -3);
  writeFileSync(file, cut);
  expect(await writer.addTrack(file, '/new.mp3', 0, true)).toMatchObject({ error: expect.stringContaining('damaged') });
  expect(readFileSync(file)).toEqual(cut);
  // Lengthens the file with zeros to one byte more than 10 MiB (10 × 1024 × 1024 = 10,485,760).
  truncateSync(file, 10_485_761);
  expect(await writer.addTrack(file, '/new.mp3', 0, true)).toMatchObject({
    error: 'Crate file too large: 10485761 bytes',
  });
});

it('makes crates with the columns that the user has', async () => {
  // A column as the writer makes it, with two zero bytes behind the name. `column` has none, so
  // the two tell made columns from copied ones.
  const written = (name: string, width: number) => tlv('ovct', tlv('tvcn', utf16(name), 0, 0), tlv('tvcw', u32(width)));
  // One path is given with a slash in front and one without; both must be stored without it.
  const create = async (name: string, parent?: string) => {
    expect(await writer.createCrate(name, ['/Music/a.mp3', 'Music/b.mp3'], parent)).toMatchObject({ success: true });
    return readFileSync(join(folder, `${parent ? `${parent}%%` : ''}${name}.crate`));
  };
  const start = bytes(
    tlv('vrsn', utf16('1.0/Serato ScratchLive Crate'), 0, 0),
    ...['Music/a.mp3', 'Music/b.mp3'].map((path) => tlv('otrk', tlv('ptrk', utf16(path), 0, 0))),
  );
  // Checks the whole file, so no further column may follow the expected ones.
  const ends = async (name: string, ...columns: Buffer[]) =>
    expect(await create(name)).toEqual(bytes(start, ...columns));

  // With no other crate and no library to copy from, a `song` column 558 wide comes directly
  // behind the tracks.
  expect((await create('First', 'House%%Deep')).indexOf(written('song', 558))).toBe(start.length);
  // Removes the crate just made, whose columns could otherwise serve as the model for the next
  // one.
  rmSync(folder, { recursive: true });
  mkdirSync(folder);
  // The copied column keeps its bytes, without zeros behind its name, although the new crate's own
  // texts have them.
  crate('Other', column('genre', 33));
  await ends('Like another', column('genre', 33));
  // The columns of "database V2" go before those of the crates, which still say `genre`.
  writeFileSync(join(home, '_Serato_', 'database V2'), column('key', 44));
  await ends('Like the library', column('key', 44));

  const library = seratoSqlitePath(places);
  mkdirSync(join(library, '..'), { recursive: true });
  const newer = new Database(library);
  newer
    .exec(
      'CREATE TABLE asset_list_columns ("key", column_names, column_widths, primary_sort_column, primary_sort_direction)',
    )
    .prepare("INSERT INTO asset_list_columns VALUES ('Serato Library - All Crates', ?, ?, NULL, NULL)")
    .run('name\u001eis_missing\u001eartist', '200\u001e0\u001ex');
  newer.close();
  await ends('Like the newer library', written('song', 200), written('artist', 0));
  // None of the crates so far existed before, so there was nothing to back up.
  expect(createBackup).not.toHaveBeenCalled();
  // This crate exists since the step with `genre`. Overwriting it takes the library's columns, not
  // its own old ones, and needs a backup.
  await ends('Other', written('song', 200), written('artist', 0));
  expect(createBackup).toHaveBeenCalledExactlyOnceWith(home, 'Overwriting crate Other.crate');

  // Serato's own texts have no zero behind them.
  writeFileSync(join(home, '_Serato_', 'database V2'), text('vrsn', '2.0/Serato Scratch LIVE Database'));
  // The columns still come from the newer library; only the zeros behind the texts are gone, in
  // the version, paths and columns alike.
  const columns = [column('song', 200), column('artist', 0)];
  const version = text('vrsn', '1.0/Serato ScratchLive Crate');
  expect(await create('As Serato')).toEqual(bytes(version, track('Music/a.mp3'), track('Music/b.mp3'), ...columns));
});
