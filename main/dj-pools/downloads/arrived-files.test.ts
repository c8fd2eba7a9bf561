/*
 * Runs VariantDownloads against a real library folder and a sample song, with made-up searches and
 * a made-up site in place of a pool. The tests cover content that is no song, the names of saved
 * files, a file that never comes, and the folder for arrivals. They share their folders, so the
 * test that expects an empty music folder has to run before those that save into it.
 */
import { mkdirSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import type { SiteDownloadOptions, SiteFile } from '../../../platform/shell-sites';
import { installTestShell } from '../../../platform/testing';
import { makeSampleAudio } from '../../../tests/sample-audio';
import { openTestDatabase } from '../../database/testing';
import { LibraryServices } from '../../library/library-services';
import { DjPoolRoutingRuleRepository } from '../accounts/routing-rule-repository';
import type { PoolSearches } from '../search/pool-searches';
import { OutputRouter } from './output-router';
import { VariantDownloads } from './variant-downloads';

const shell = installTestShell();
const home = shell.process.userDataFolder;
const music = join(home, 'Music');
const arrivals = join(home, 'pool-downloads');
const variant = { id: 'pool:0:0', rowIndex: 0, cellIndex: 0, artist: 'Band', title: 'Song', variantLabel: 'Clean' };
let db: ReturnType<typeof openTestDatabase>;
let library: LibraryServices;
let sound: Buffer;

beforeAll(async () => {
  db = openTestDatabase();
  mkdirSync(music);
  library = new LibraryServices();
  // The library's only folder, and so the place where the saved songs are expected below.
  await library.folderService.addFolder(music);
  await makeSampleAudio(join(home, 'song.mp3'), { tags: { title: 'Song' } });
  sound = readFileSync(join(home, 'song.mp3'));
});
// The library stops before its database closes, and the files go last.
afterAll(async () => {
  await library.stop();
  db.close();
  rmSync(home, { recursive: true, force: true });
});

/** Downloads from a site that sends this. */
function download(offeredName: string, content: string | Buffer) {
  // The file lies under a fixed name, apart from the offered one, so a test can offer names that
  // could not be written to a drive.
  return downloadFrom(async ({ folder }) => {
    writeFileSync(join(folder, 'arrived'), content);
    return { path: join(folder, 'arrived'), offeredName };
  });
}

function downloadFrom(send: (options: SiteDownloadOptions) => Promise<SiteFile>, view = {}) {
  const site = { download: (_begin: unknown, options: SiteDownloadOptions) => send(options) };
  // The empty recipe has no "api" mode, so resolveApiDownload finds no plan and the file comes
  // from site.download. The session passed to the work has just the two members needed for that.
  const searches = {
    latestOf: () => ({ variants: [variant], recipe: {} }),
    inOwnView: (_slug: string, work: (...args: unknown[]) => unknown) => work({ site, view }),
  } as unknown as PoolSearches;
  return downloadsOf(searches).download({ slug: 'pool', variantId: variant.id });
}

function downloadsOf(searches = {} as PoolSearches): VariantDownloads {
  return new VariantDownloads({
    searches,
    library,
    router: new OutputRouter(new DjPoolRoutingRuleRepository(), library),
  });
}

it.each([
  ['a page', '<!doctype html><h1>You have reached your daily limit</h1>'],
  ['an answer for programs', '{"error":"Votre abonnement a expiré"}'],
  ['nothing', ''],
])('takes %s for no song', async (_what, content) => {
  await expect(download('song.mp3', content)).rejects.toThrow('pool has sent a message in place of the song');
  // The refused file must be gone from both folders, not merely kept out of the library.
  expect([...readdirSync(music), ...readdirSync(arrivals)]).toEqual([]);
});

it.each([
  ['../../song.mp3', 'Band - Song.mp3'],
  [`song.${'x'.repeat(300)}`, 'Band - Song.bin'],
  ['Somebody feat. Somebody Else', 'Band - Song (Clean).bin'],
])('saves what is offered as %s', async (offeredName, name) => {
  // Artist and title make the name; the offer gives at most the ending, and "bin" replaces one
  // that is unusable. The rows build on each other: the second has taken "Band - Song.bin", so the
  // third gets its label added.
  expect((await download(offeredName, sound)).filePath).toBe(join(music, name));
  expect(readdirSync(arrivals)).toEqual([]);
});

it('leaves a page whose file does not come, since it may still come in place of the next one', async () => {
  const clear = vi.fn();
  const isLate = downloadFrom(() => Promise.reject(new Error('Too late')), { clear });
  await expect(isLate).rejects.toThrow('Too late');
  expect(clear).toHaveBeenCalled();
});

it('tries again to make the folder for them after that has failed at the start', async () => {
  const downloads = downloadsOf();
  // Points to a file instead of a folder, so nothing can be made beneath it. The second call must
  // then succeed, which it could not if the first failure were remembered.
  shell.process.userDataFolder = join(home, 'song.mp3');
  await expect(downloads.prepare()).rejects.toThrow();
  shell.process.userDataFolder = home;
  expect(await downloads.prepare()).toBe(arrivals);
});
