import { setTimeout as wait } from 'node:timers/promises';
import { afterEach, beforeEach, expect, test } from 'vitest';
import type { TrackTags } from '../../../common/library';
import { endOf, startChild } from '../../../tests/child';
import { openTestDatabase } from '../testing';
import { checkFtsHealth, ensureFtsHealthy, isOff } from './fts-health';
import { rebuildFtsIndex, removeFtsEntries, writeFtsEntries } from './fts-index';

let library: ReturnType<typeof openTestDatabase>;
beforeEach(() => {
  library = openTestDatabase();
  library.run("INSERT INTO folders (id, path) VALUES (1, '/music')");
});
afterEach(() => library.close());

const WORDS = ['night', 'drive', 'été', 'deep', 'love', 'x', "don't", '(edit)', '&', '...'];

function saveTrack(id: number, tags: Pick<TrackTags, 'title' | 'artist'> | null): void {
  library.run(
    `INSERT INTO tracks (id, filePath, isVideo, folderId, tags) VALUES (?, ?, 0, 1, ?)
     ON CONFLICT (id) DO UPDATE SET tags = excluded.tags`,
    [id, `/music/${id}.mp3`, tags && JSON.stringify(tags)],
  );
}

/** Which tracks each word finds, in either column. */
function answers(): Record<string, unknown[]> {
  const searches = ['night', 'drive', 'ete', 'deep', 'love', 'x', 'dont', 'edit', 'and'].flatMap((word) => [
    `title: ${word}`,
    `artist: ${word}`,
  ]);
  const match = library.handle.prepare('SELECT rowid FROM tracks_fts WHERE tracks_fts MATCH ? ORDER BY rowid').pluck();
  return Object.fromEntries([
    ...searches.map((search) => [search, match.all(search)]),
    ['all', library.handle.prepare('SELECT rowid FROM tracks_fts ORDER BY rowid').pluck().all()],
  ]);
}

test('after any number of changes the index answers like one made anew', () => {
  let seed = 7;
  const random = (limit: number) => {
    seed = (seed * 48271) % 2147483647;
    return seed % limit;
  };
  const text = () => Array.from({ length: random(4) }, () => WORDS[random(WORDS.length)]).join(' ');
  const randomTags = () => {
    const choices = [null, {}, { title: text() }, { artist: [text(), text()] }, { title: text(), artist: [text()] }];
    return choices[random(choices.length)] ?? null;
  };

  const change = () => {
    const id = 1 + random(150);
    if (random(5) === 0) {
      library.run('DELETE FROM tracks WHERE id = ?', [id]);
      removeFtsEntries(library.handle, [id]);
    } else {
      const tags = randomTags();
      saveTrack(id, tags);
      writeFtsEntries(library.handle, [{ id, tags }]);
    }
  };
  for (let group = 0; group < 200; group += 1) {
    library.transaction(() => {
      for (let count = 0; count < 25; count += 1) change();
    });
  }

  const kept = answers();
  expect(kept.all?.length).toBeGreaterThan(50);
  rebuildFtsIndex(library.handle);
  expect(kept).toEqual(answers());
  expect(library.handle.pragma('integrity_check', { simple: true })).toBe('ok');
});

test('indexes what earlier versions stored, and passes over what cannot be read', () => {
  // It refuses such tags.
  library.run('DROP INDEX idx_tracks_facts');
  saveTrack(1, { title: 'Night' });
  library.run(`UPDATE tracks SET tags = '{"artist": "Deep Love"}' WHERE id = 1`);
  saveTrack(2, { title: '(only brackets)' });
  saveTrack(3, null);
  library.run(`UPDATE tracks SET tags = '{"title": ' WHERE id = 3`);
  saveTrack(4, { title: 'Love' });
  expect(rebuildFtsIndex(library.handle)).toBe(2);
  expect(answers()).toMatchObject({ all: [1, 4], 'artist: deep': [1], 'title: love': [4] });
});

test.each([
  [100, 49, true],
  [100, 50, false],
  [50, 60, false],
  [50, 61, true],
  [1000, 1101, true],
  [0, 11, true],
  [0, 10, false],
])('with %i tracks and %i entries, a repair is due: %s', (tracks, entries, due) => {
  expect(isOff(tracks, entries)).toBe(due);
});

test('the start brings back a missing index, with tracks or without', async () => {
  for (const tracks of [0, 20]) {
    for (let id = 1; id <= tracks; id += 1) saveTrack(id, { title: 'Night' });
    library.run('DROP TABLE tracks_fts');
    expect(await checkFtsHealth()).toEqual({ tracksCount: tracks, ftsCount: 0, needsRepair: true });
    await ensureFtsHealthy();
    expect(await checkFtsHealth()).toEqual({ tracksCount: tracks, ftsCount: tracks, needsRepair: false });
  }
});

test('a process that is killed in a repair leaves a whole index', async () => {
  library.transaction(() => {
    for (let id = 1; id <= 5000; id += 1) saveTrack(id, { title: `Night ${id}` });
  });
  rebuildFtsIndex(library.handle);
  for (const delay of [20, 35, 50]) {
    const child = startChild(`${import.meta.dirname}/rebuild-forever.test-program.ts`, library.path);
    await new Promise((resolve) => child.once('message', resolve));
    await wait(delay);
    child.kill('SIGKILL');
    await endOf(child);
    expect(await checkFtsHealth()).toMatchObject({ ftsCount: 5000 });
    expect(library.handle.pragma('integrity_check', { simple: true })).toBe('ok');
  }
});
