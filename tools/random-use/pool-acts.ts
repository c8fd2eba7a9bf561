/*
 * Searches, downloads and wishes for songs of the record pools, against sites that the test serves
 * itself. Downloads go either straight to the application or through its wishlist page, and those
 * asked for directly are compared with the sound that the site holds and with the routing rules in
 * force. Wishes and rules are told to the user's memory together with the request that makes them,
 * so that later steps can be held against them. One act runs a download while the sites are in
 * trouble, and has to set them right again before it ends.
 */
import { readdirSync, readFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { setTimeout } from 'node:timers/promises';
import type { NewRoutingRule, RoutingCondition, VariantDownload } from '../../common/dj-pools';
import { type Song, songs, soundOf, type Version } from '../../tests/pool-site/songs';
import { describeRules, RULES, wishFor } from './told';
import { POOLS, type User } from './user';

/**
 * The last is no trouble of the site itself: meetTrouble brings it about by closing the pools to
 * those who are not signed in.
 */
const TROUBLES = ['broken', 'captcha', 'maintenance', 'slow', 'signed out'] as const;
const PATIENCE_MS = 120_000;
/**
 * The empty condition fits every download. Those for Reggae and for videos fit none here, so a
 * rule with them must be passed over.
 */
const CONDITIONS: RoutingCondition[] = [
  {},
  { lyricsVersion: 'clean' },
  { lyricsVersion: 'dirty' },
  { genre: 'house' },
  { genre: 'Reggae' },
  { sourcePoolSlug: 'djcity' },
  { fileType: 'video' },
];

interface Choice {
  slug: string;
  song: Song;
  version: Version;
}

/** Each file must arrive whole, in the folder that the user's rules name, and be in the library. */
export async function downloadSongs(user: User): Promise<void> {
  // Locked versions are left out, since a download is expected to succeed.
  const choices = user.some(songs, 4).map((song) => ({
    song,
    slug: user.chance.pick(POOLS),
    version: user.chance.pick(song.versions.filter(({ isLocked }) => !isLocked)),
  }));
  // All at once, so that downloads from the same pool or of the same song can meet.
  await Promise.all(choices.map((choice) => download(user, choice)));
}

async function download(user: User, { slug, song, version }: Choice): Promise<void> {
  const { artist, title } = song;
  const found = await user.application.ask('dj:pools:search-track', { slug, artist, title, interactive: false });
  // Title and label together name the version; a song has several, and its title alone could give
  // another one.
  const variant = found.find((each) => each.title === title && each.variantLabel === version.label);
  if (!variant) throw new Error(`${slug} has not found ${title} (${version.label})`);
  const request = { slug, variantId: variant.id, variant, artist, title };
  const answer = await user.application.ask('dj:pools:download-variant', request);
  // Must come before anything here can fail: main.ts reports files whose sound never went in, in
  // this step and in all later ones.
  await user.songs.add(answer.filePath);
  // Noted and not thrown, so that the folder and the library are still looked at.
  if (!readFileSync(answer.filePath).equals(await soundOf({ song, version })))
    user.faults.push(`Another song than ${title} (${version.label}): ${answer.filePath}`);
  await compareDownload(user, answer, { slug, song, version });
}

async function compareDownload(user: User, { filePath, trackId }: VariantDownload, { slug, version }: Choice) {
  // A field that a condition leaves out fits anything. With { lyricsVersion: 'clean' }, a label
  // like "Clean Intro" fits, as its capitals do not count. The songs of the pools are taken as
  // house and as no videos.
  const isFitting = ({ lyricsVersion, genre, sourcePoolSlug, fileType }: RoutingCondition) =>
    (!lyricsVersion || version.label.toLowerCase().includes(lyricsVersion)) &&
    (!genre || genre === 'house') &&
    (!sourcePoolSlug || sourcePoolSlug === slug) &&
    fileType !== 'video';
  const rules = await user.application.ask('dj:pools:get-routing-rules');
  // The first rule that fits wins. With Reggae to A, the empty condition to B and djcity to C, a
  // song from djcity belongs into B. If none fits, its folder is not checked.
  const rule = rules.find(({ condition }) => isFitting(condition));
  if (rule && dirname(filePath) !== rule.destinationPath)
    throw new Error(`Belongs into ${rule.destinationPath}: ${filePath}`);
  // Both must agree: the right id with an old path would mean that the library has lost the file.
  if (!(await user.tracks()).some((track) => track.id === trackId && track.filePath === filePath))
    throw new Error(`Downloaded, but not in the library: ${filePath}`);
}

/** What fails then leaves nothing behind, and what does not is whole. */
export async function meetTrouble(user: User): Promise<void> {
  let isOver = false;
  const end = () => {
    isOver = true;
  };
  // Not awaited, so that the trouble comes in the middle of it. A failure is expected here and
  // ends the wait just as success does.
  user.chance.pick([downloadSongs, downloadWishes])(user).then(end, end);
  // From nothing to three seconds, so the trouble can hit the search, the download or what
  // follows.
  await setTimeout(user.chance.whole(0, 3000));
  const trouble = user.chance.pick(TROUBLES);
  if (trouble === 'signed out') user.pools.isOpenToAll = false;
  else user.pools.trouble = trouble;
  await setTimeout(user.chance.whole(500, 4000));
  // Both are put back whichever was chosen, before the wait for the end: what is still running may
  // need the sites to finish.
  user.pools.trouble = undefined;
  user.pools.isOpenToAll = true;
  // A site that waits for a person would hold up the download, so they are hidden again and again
  // until it ends.
  for (; !isOver; await setTimeout(500)) await closeSites(user);
  // Another may have come up since the last round, and if all was over early, there was no round
  // at all.
  await closeSites(user);
  await user.signInToPools();
  // Looked at after the act has ended, since a download under way may have its unfinished file
  // here.
  const leftovers = readdirSync(join(user.home, 'data', 'pool-downloads'));
  if (leftovers.length > 0) throw new Error(`Left of downloads that failed: ${leftovers}`);
}

/** One that asked for a person has come up beside the window. */
async function closeSites(user: User): Promise<void> {
  for (const slug of POOLS) await user.application.ask('dj:pools:hide-window', { slug });
}

export async function makeWishes(user: User): Promise<void> {
  // Songs that are in the library already are wished for too; those without a title or artist
  // cannot be.
  const owned = user.some(await user.tracks(), 3).flatMap(({ tags }) => {
    const { title, artist: [artist] = [] } = tags ?? {};
    return title && artist ? { artist, title } : [];
  });
  const wanted = [...owned, ...user.some(songs, 4), { artist: 'Nobody', title: `Nowhere ${user.chance.whole(1, 99)}` }];
  for (const { artist, title } of wanted) {
    const notes = user.chance.pick(['', 'for Öde, Saturday']);
    // Asked anew for each, because one wished for a moment ago in this loop may come again, as
    // when an owned song is also one of the pools.
    const known = (await user.application.ask('wishlist:getAll')).find((wish) => isSameWish(wish, { artist, title }));
    if (known)
      await user.told.tell(wishFor(known), notes, user.application.ask('wishlist:updateNotes', known.id, notes));
    else
      await user.told.tell(
        wishFor({ artist, title }),
        notes,
        user.application.ask('wishlist:add', [{ artist, title, notes }]),
      );
  }
}

const isSameWish = (one: Wish, other: Wish) => keyOf(one) === keyOf(other);
/**
 * The line break keeps the two apart: "A B" with "C" is not the same wish as "A" with "B C".
 */
const keyOf = ({ artist, title }: Wish) => `${artist}\n${title}`.toLowerCase();
type Wish = Pick<Song, 'artist' | 'title'>;

/** Through the window: it proposes what to download. */
export async function downloadWishes(user: User): Promise<void> {
  // Makes sure that there is a wish to tick, without which the wait below would fail.
  await makeWishes(user);
  const page = await user.open('/music/wishlist');
  await page.waitForSelector('tbody input[type="checkbox"]');
  // One after the other is searched for, at the pace that the pools allow.
  for (const box of user.some(await page.$$('tbody input[type="checkbox"]'), 8))
    await box.evaluate((each) => (each as HTMLInputElement).click());
  await page.locator('::-p-xpath(//button[starts-with(., "Download (")])').click();
  await page.waitForSelector('[role=dialog] ::-p-text(Ready — )', { timeout: PATIENCE_MS });
  const [start] = await page.$$('::-p-xpath(//*[@role="dialog"]//button[contains(., " selected") and not(@disabled)])');
  // Nothing that was found can be downloaded, as when just unknown songs were ticked.
  if (!start) return;
  await start.click();
  const end = await page.waitForSelector('[role=dialog] ::-p-text(Done — )', { timeout: PATIENCE_MS });
  const said = await end?.evaluate(({ textContent }) => textContent);
  // The first two numbers of the message are compared as text: "Done — 3 of 4" gives 3 and 4, and
  // fails.
  const [done, picked] = said?.match(/\d+/g) ?? [];
  if (done !== picked) throw new Error(`Not all wishes were downloaded: ${said}`);
}

export async function changeRules(user: User): Promise<void> {
  // Often the last one, which is the drive.
  const folders = [user.chance.pick(user.musicFolders), user.musicFolders.at(-1) ?? ''];
  // Their order matters: once the empty condition stands in the list, compareDownload expects no
  // rule after it to be used.
  const rules = user
    .some(CONDITIONS, 4)
    .map((condition): NewRoutingRule => ({ condition, destinationPath: user.chance.pick(folders) }));
  await user.told.tell(RULES, describeRules(rules), user.application.ask('dj:pools:set-routing-rules', { rules }));
}
