/*
 * Checks downloads from a record pool into the music folder, through the application's own
 * requests and without its pages. A local pool site serves the songs, and the window supplies the
 * environment in which the application reaches it. Both tests use the same folder: the second
 * counts on the 22 files that the first leaves there. It also replaces the application, so the
 * cleanup stops the new one.
 */
import { existsSync, mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { Application, newHome } from './application';
import { removeFolder } from './folders';
import { makeLibrary } from './music-library';
import { PoolSite } from './pool-site/pool-site';
import { PoolWindow } from './pool-site/sign-in';
import { findSongs, soundOf } from './pool-site/songs';

const slug = 'direct-music-service';
const artist = 'Metro Echo';
let pool: PoolSite;
let home: string;
let music: string;
let window: PoolWindow;
let application: Application;

beforeAll(async () => {
  pool = await PoolSite.start();
  home = newHome();
  music = join(home, 'Music');
  mkdirSync(music);
  makeLibrary(home, music);
  window = await PoolWindow.of(pool, slug);
  ({ application } = await window.openLibrary(home));
});
afterAll(async () => {
  await application.stop();
  await pool.stop();
  await removeFolder(home);
});

const songsThere = () => readdirSync(music).filter((name) => name.endsWith('.mp3'));
const titles = Array.from({ length: 20 }, (_, index) => `Night Line ${index + 1}`);

async function download(title: string) {
  const track = { artist, title };
  const found = await application.ask('dj:pools:search-track', { slug, ...track, interactive: false });
  const variant = found.find((candidate) => candidate.title === title && candidate.variantLabel === 'Clean');
  return application.ask('dj:pools:download-variant', { slug, variantId: variant?.id ?? '', variant, ...track });
}

it('downloads twenty songs that are asked for at once, and replaces none that is there', async () => {
  // These names are taken before the downloads start, so songs 4 and 17 have to be saved under
  // other names.
  const there = ['Night Line 4', 'Night Line 17'].map((title) => join(music, `${artist} - ${title}.mp3`));
  for (const path of there) writeFileSync(path, 'a song of the user');
  const answers = await Promise.all(titles.map(download));

  for (const path of there) expect(readFileSync(path, 'utf8')).toBe('a song of the user');
  // The answers come in the order of the titles, whichever download ends first, so the index leads
  // back to the title.
  for (const [index, { filePath }] of answers.entries()) {
    const [song] = findSongs(`${artist} ${titles[index]}`).filter(({ title }) => title === titles[index]);
    const [version] = song?.versions ?? [];
    if (!song || !version) throw new Error('The site has no such song.');
    expect(readFileSync(filePath).equals(await soundOf({ song, version }))).toBe(true);
  }
  // 20 downloads and the user's 2 files.
  expect(songsThere()).toHaveLength(22);
  const tracks = await application.ask('track:getAll', {});
  const ids = answers.map(({ trackId }) => trackId);
  // Fewer than 20 would mean that downloads share a track or that some are not in the library.
  expect(tracks.filter(({ id }) => ids.includes(id)).map(({ tags }) => tags?.title)).toHaveLength(20);
});

it('leaves nothing of a download during which the application was killed', async () => {
  // The site now holds back each answer for five seconds, which leaves time to kill the
  // application in the middle.
  pool.trouble = 'slow';
  // Not awaited, since it cannot finish; its failure is expected when the process dies.
  void download('Night Line 1').catch(() => undefined);
  await expect.poll(() => existsSync(join(home, 'data', 'pool-downloads'))).toBe(true);
  // Makes sure that there is something to clear away, even if the download has not written
  // anything yet.
  writeFileSync(join(home, 'data', 'pool-downloads', 'half'), 'half a song');
  application.process.kill('SIGKILL');
  await application.ended;
  pool.trouble = undefined;
  application = await Application.start({ home, environment: window.environment });
  await expect.poll(() => readdirSync(join(home, 'data', 'pool-downloads'))).toEqual([]);
  expect(songsThere()).toHaveLength(22);
});
