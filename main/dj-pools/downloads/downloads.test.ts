/*
 * Runs downloads from a test pool site through real searches, the output router and the library,
 * then checks where each file landed and whose sound it holds. One pool, one library and one
 * "Music" folder are opened before the first test and shared by the rest; only the routing rules
 * are emptied in between. Files of earlier tests therefore stay on disk, and the last test needs
 * the one that the first has stored. A typical test searches with `choose`, hands the result to
 * `downloads.download`, and identifies the stored bytes with `soundIn`.
 */
import { existsSync, mkdirSync, readdirSync, readFileSync, statSync } from 'node:fs';
import { createRequire } from 'node:module';
import { join } from 'node:path';
import { afterAll, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import type { PoolRecipe, PoolSearchVariant } from '../../../common/dj-pool-recipes';
import type { TestShell } from '../../../platform/testing';
import { findVersion, soundOf } from '../../../tests/pool-site/songs';
import { LibraryServices } from '../../library/library-services';
import { DjPoolRoutingRuleRepository } from '../accounts/routing-rule-repository';
import { PoolSearches } from '../search/pool-searches';
import { openTestPool, type TestPool } from '../testing';
import { OutputRouter } from './output-router';
import { VariantDownloads } from './variant-downloads';

let shell: TestShell;
let pool: TestPool;
let searches: PoolSearches;
let downloads: VariantDownloads;
let library: LibraryServices;
let music: string;
const rules = new DjPoolRoutingRuleRepository();

beforeAll(async () => {
  pool = await openTestPool();
  ({ shell } = pool);
  // Our own requests reach the site as well.
  createRequire(import.meta.url)('../../../tests/pool-site/resolve-test-hosts.cjs');
  // With "0", Node accepts certificates that it cannot verify. The setting holds for the whole
  // process, so `afterAll` takes it back.
  vi.stubEnv('NODE_TLS_REJECT_UNAUTHORIZED', '0');
  library = new LibraryServices();
  searches = new PoolSearches(pool.sessions);
  downloads = new VariantDownloads({ searches, router: new OutputRouter(rules, library), library });
  music = join(shell.process.userDataFolder, 'Music');
  mkdirSync(music);
  // The only library folder at the start. Where no rule matches, the router falls back to library
  // folders, which is why so many expected paths lie in "Music".
  await library.folderService.addFolder(music);
});
afterAll(async () => {
  vi.unstubAllEnvs();
  await library.stop();
  await pool.close();
});
beforeEach(() => {
  // A rule left by one test would steer the downloads of the next.
  rules.replaceAll([]);
});

const track = (title: string, artist = 'Kilo Marsh') => ({ artist, title });

/**
 * Searches the site and makes a download request from the row with this label. The request carries
 * the row's texts besides its id, so the version can be found again when the list has changed. A
 * label that no row has ends in a TypeError at `chosen.id`.
 */
async function choose(wanted: { artist: string; title: string }, label: string, recipe?: PoolRecipe) {
  const variants = await searches.search('spinvault', wanted, recipe);
  const chosen = variants.find(({ variantLabel }) => variantLabel === label) as PoolSearchVariant;
  return { slug: 'spinvault', variantId: chosen.id, variant: chosen, ...wanted, recipe };
}

/** Which version's sound a file holds. */
async function soundIn(path: string): Promise<string | undefined> {
  const content = readFileSync(path);
  // Newest first, as the file in question was most likely asked for last.
  for (const request of pool.server.requests.toReversed()) {
    // Takes a number of four or more digits that ends the path or stands before a query:
    // "/download/1234.mp3?x=1" gives "1234". For other requests the empty array leaves `id`
    // undefined, and they are passed over.
    const [, id] = /\/(?:download\/)?(\d{4,})(?:\.mp3)?(?:\?|$)/.exec(request) ?? [];
    const file = id && findVersion(Number(id));
    // A request alone does not show what was stored, so the bytes must be equal too.
    if (file && (await soundOf(file)).equals(content)) return `${file.song.title}: ${file.version.label}`;
  }
  return undefined;
}

describe('a download from a record pool', () => {
  it('brings the chosen version into the library, with its tags', async () => {
    const { filePath, folderId, trackId } = await downloads.download(await choose(track('Seven Bridges'), 'Dirty'));
    expect(filePath).toBe(join(music, 'Kilo Marsh - Seven Bridges.mp3'));
    expect(await soundIn(filePath)).toBe('Seven Bridges: Dirty');
    // The title with "(Dirty)" comes from the tags in the file, since the file name has no label
    // here.
    expect(library.tracks.getTrackById(trackId ?? 0)).toMatchObject({
      folderId,
      filePath,
      isMissing: false,
      tags: { title: 'Seven Bridges (Dirty)' },
    });
    // The plain name is taken by the Dirty version, so the label is added. The third download
    // finds both names taken and counts on from 2.
    const again = await downloads.download(await choose(track('Seven Bridges'), 'Clean'));
    expect(again.filePath).toBe(join(music, 'Kilo Marsh - Seven Bridges (Clean).mp3'));
    const third = await downloads.download(await choose(track('Seven Bridges'), 'Clean'));
    expect(third.filePath).toBe(join(music, 'Kilo Marsh - Seven Bridges (Clean) (2).mp3'));
    // The later downloads must not have replaced the first file.
    expect(await soundIn(filePath)).toBe('Seven Bridges: Dirty');
  });

  it('brings the song that was chosen, whatever was searched for since', async () => {
    const request = await choose(track('Slow Signal', 'The Glass Harbour'), 'Clean');
    // Makes the latest list one of another song, so the first request can no longer rely on it.
    await choose(track('Northbound', 'Nova Reyes'), 'Clean');
    const { filePath } = await downloads.download(request);
    expect(await soundIn(filePath)).toBe('Slow Signal: Clean');

    // The id is still that of a real row, but its texts fit no version. The download must fail
    // rather than bring whatever the id points to.
    const gone = { ...request, variant: { ...request.variant, variantLabel: 'Acapella' } };
    await expect(downloads.download(gone)).rejects.toThrow('not found in latest search for pool=spinvault');
  });

  it('signs in again when the site has signed the user out meanwhile', async () => {
    const request = await choose(track('Northbound', 'Nova Reyes'), 'Instrumental');
    // Comes after the search, so that the request is complete and only the download meets the lost
    // session.
    pool.server.signEverybodyOut();
    const { filePath } = await downloads.download(request);
    expect(await soundIn(filePath)).toBe('Northbound: Instrumental');
  });

  it('ends at once when the site answers with an error, and the pool can be searched again after that', async () => {
    const request = await choose(track('Northbound', 'Nova Reyes'), 'Clean');
    // Set after the search, which needs a working site, and lifted again before the next one.
    pool.server.trouble = 'maintenance';
    await expect(downloads.download(request)).rejects.toThrow('has sent a message in place of the song');
    pool.server.trouble = undefined;
    const { filePath } = await downloads.download(await choose(track('Northbound', 'Nova Reyes'), 'Clean'));
    expect(await soundIn(filePath)).toBe('Northbound: Clean');
  });

  it('goes where the rules say, also by the genre that only the file tells', async () => {
    const clean = join(shell.process.userDataFolder, 'Clean House');
    // The first rule asks for both genre and lyrics: the Clean version meets it, while the Dirty
    // one fails on the lyrics and goes to "Music". The second names another pool and must not
    // catch either.
    rules.replaceAll([
      { condition: { genre: 'house', lyricsVersion: 'clean' }, destinationPath: clean },
      { condition: { sourcePoolSlug: 'other' }, destinationPath: '/nowhere' },
    ]);
    const song = track('Night Line 3', 'Metro Echo');
    const kept = await downloads.download(await choose(song, 'Clean'));
    const other = await downloads.download(await choose(song, 'Dirty'));
    // Both keep the plain name, without a label, because they lie in different folders.
    expect([kept.filePath, other.filePath].map((path) => path.replace(shell.process.userDataFolder, ''))).toEqual([
      '/Clean House/Metro Echo - Night Line 3.mp3',
      '/Music/Metro Echo - Night Line 3.mp3',
    ]);
    // "Clean House" was no library folder before. A track needs a folder id, so this shows that
    // the folder was added as well.
    expect(kept.trackId).not.toBeNull();
  });

  it('makes no folder where a drive was that has just gone', async () => {
    const drive = join(shell.process.userDataFolder, 'USB');
    // The library knows a drive at this path, but nothing exists there on disk.
    library.volumes.volumes.createOrUpdateVolume({ mountPath: drive, volumeName: 'USB', volumeType: 'removable' });
    rules.replaceAll([{ destinationPath: join(drive, 'New') }]);
    const { filePath } = await downloads.download(await choose(track('Night Line 8', 'Metro Echo'), 'Clean'));
    expect(filePath).toBe(join(music, 'Metro Echo - Night Line 8.mp3'));
    // Looks at the mount path itself, which making "New" with its parents would have created.
    expect(existsSync(drive)).toBe(false);
  });

  it('comes through the JSON interface of the site, also when its first address is refused', async () => {
    const address = pool.server.address();
    // Reads search results from JSON fields instead of a page. A download then takes two steps:
    // the answer from `urlTemplate` names the file's real address in "url" and its name in
    // "filename".
    const recipe: PoolRecipe = {
      ...pool.session.pool.recipe,
      mode: 'api',
      apiConfig: {
        searchUrlTemplate: `${address}api/search?q={query}`,
        resultsPath: 'data.results',
        fieldMap: { id: 'id', artist: 'artist', title: 'title' },
        variants: { path: 'versions', idField: 'id', labelField: 'label' },
        download: {
          urlTemplate: `${address}api/download?rid={rid}&tid={tid}`,
          signedUrlField: 'url',
          filenameField: 'filename',
        },
      },
    };
    const request = await choose(track('Night Line 5', 'Metro Echo'), 'Clean', recipe);
    const { filePath, trackId } = await downloads.download(request);
    // No earlier test stores this song, so "(Clean)" belongs to the name on offer and was not
    // added to avoid another file.
    expect(filePath).toBe(join(music, 'Metro Echo - Night Line 5 (Clean).mp3'));
    expect(await soundIn(filePath)).toBe('Night Line 5: Clean');
    expect(trackId).not.toBeNull();

    // Listing the host in the recipe's own `allowedNavigationHosts` must not be enough to let the
    // interface use it.
    const elsewhere = { ...recipe, allowedNavigationHosts: ['evil.test'], homepageUrl: 'https://evil.test/' };
    elsewhere.apiConfig = {
      ...elsewhere.apiConfig,
      download: { urlTemplate: 'https://evil.test/', signedUrlField: 'url' },
    } as never;
    await expect(downloads.download({ ...request, recipe: elsewhere })).rejects.toThrow(
      'api host not allowed: evil.test',
    );

    const other = { artist: 'Metro Echo', title: 'Night Line 7' };
    const chosenBefore = { slug: 'spinvault', variantId: request.variantId, ...other };
    const late = await downloads.download({ ...chosenBefore, variant: { ...other, variantLabel: 'Clean' } });
    expect(await soundIn(late.filePath)).toBe('Night Line 7: Clean');
  });

  it('goes to the next best folder when its own cannot take it, which the user is told', async () => {
    const request = await choose(track('Night Line 6', 'Metro Echo'), 'Clean');
    // A file stored by the first test. No folder can be made at its path, so the router has to
    // give up this destination.
    const taken = join(music, 'Kilo Marsh - Seven Bridges.mp3');
    rules.replaceAll([{ condition: {}, destinationPath: taken }]);
    const { filePath } = await downloads.download(request);
    expect(filePath).toBe(join(music, 'Metro Echo - Night Line 6.mp3'));
    // The refused attempt must leave no copy behind once the song has found its place.
    expect(readdirSync(join(shell.process.userDataFolder, 'pool-downloads'))).toEqual([]);
    expect(statSync(taken).isFile()).toBe(true);
    // The array must match in length too, so exactly one message was sent.
    expect(pool.window.payloads('dj:pools:folder-refused')).toMatchObject([{ folder: taken, instead: music }]);
  });
});
