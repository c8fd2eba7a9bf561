import { mkdirSync, writeFileSync } from 'node:fs';
import { basename, delimiter, join } from 'node:path';
import { gunzipSync } from 'node:zlib';
import type { Page } from 'puppeteer-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { SeratoCrateReader } from '../main/dj/serato/crate-reader';
import type { Application } from './application';
import { accountRoutes } from './cloud/accounts';
import { eventsAccountRoutes } from './cloud/events-account';
import { SupportDesk, supportRoutes } from './cloud/support';
import { CONNECT_CODE, EventsService, WEDDING_SONGS, wedding } from './events-service';
import { makeUserFolder, removeFolder } from './folders';
import { buildForCloud } from './hosted-build';
import { makeLibrary, makeSeratoLibrary, makeSongs, openLibrary } from './music-library';
import { StandInCloud } from './stand-in-cloud';
import { userOf } from './user';

const home = makeUserFolder();
const music = join(home, 'Crates');
const desk = new SupportDesk();
let events: EventsService;
let cloud: StandInCloud;
let application: Application;
let page: Page;

beforeAll(async () => {
  await makeSongs(
    music,
    WEDDING_SONGS.map(({ title, artist }) => ({ title: String(title), artist: String(artist) })),
  );
  makeSeratoLibrary(home);
  makeLibrary(home, music);
  useBrowser();

  // The order is fixed: the cloud's routes need the running events service, and the build needs
  // the cloud's address. The changes to the environment come before the application is opened, so
  // that it can find them.
  events = await EventsService.start([wedding()]);
  process.env.BRIVORA_API_BASE_URL = events.address;
  cloud = await StandInCloud.start([accountRoutes(), eventsAccountRoutes(events), supportRoutes(desk)]);
  await buildForCloud(cloud.url);
  ({ application, page } = await openLibrary(home));
});
afterAll(async () => {
  // Setup may have failed half way, so what was never started is skipped and the folder is still
  // removed.
  await application?.stop();
  events?.server.stop();
  cloud?.stop();
  await removeFolder(home);
});

/** On Linux a browser that only asks for the page. The others open the user's own, which does as well. */
function useBrowser(): void {
  const folder = join(home, 'bin');
  mkdirSync(folder);
  writeFileSync(join(folder, 'xdg-open'), `#!${process.execPath}\nfetch(process.argv[2]);\n`, { mode: 0o755 });
  // In front of the other folders, so that this `xdg-open` is found before the system's own.
  process.env.PATH = folder + delimiter + process.env.PATH;
}

const { press, reads } = userOf(() => page);
const open = (path: string) => page.locator(`nav a[href="${path}"]`).click();

test('a couple’s song list becomes a crate for the evening, and one for each part of it', async () => {
  await open('/brivora-events');
  await press('Open Web Browser');
  await reads('Total Events');

  // The service has forgotten the account. What it said then does not count after the user has signed in again.
  events.isConnected = false;
  // Both are needed: the cloud now refuses to hand out a token, and the service refuses the one
  // that the application may still hold.
  events.letTokenRunOut();
  await press('Refresh');
  await press('Open Web Browser');
  await page.locator('::-p-text(Noor & Eli)').wait();

  await press('Connected');
  await page.locator('::-p-text(Sign Out)').click();
  const code = page.locator('[aria-label="Code from Brivora"]');
  await code.fill('HARB-222222');
  await press('Connect');
  await reads('This code is not known');
  // Three clicks select the wrong code, so that typing replaces it.
  await code.click({ count: 3 });
  // The cloud compares the code exactly, so the spaces and small letters have to be put right
  // before it is sent. The line break at the end presses Enter.
  await page.keyboard.type(` ${CONNECT_CODE.toLowerCase()} \n`);
  await reads('Total Events');

  // The cloud goes on handing out the old token until it is asked for a refresh, so the event can
  // be read only if the application asks for one.
  events.letTokenRunOut();
  await page.locator('::-p-text(Noor & Eli)').click();
  await press('Export (3)');
  await press('Export (1 targets)');
  await press('Done');

  const crates = await new SeratoCrateReader(home).readAllCrates();
  const songs = crates.map(({ path, trackPaths }) => [path, trackPaths.map((song) => basename(song, '.mp3'))]);
  // "Harbour" is wanted in two parts but stands once in the evening's crate. "Neon Rain" has no
  // place in the timeline, so it is in the evening's crate alone.
  expect(Object.fromEntries(songs)).toEqual({
    'Noor & Eli': ['Neon Rain', 'Night Ferry', 'Harbour'],
    'Noor & Eli/First Dance': ['Harbour'],
    'Noor & Eli/Party': ['Night Ferry', 'Harbour'],
  });
});

const write = (words: string) => page.locator('form textarea:not([aria-hidden])').fill(words);

test('the user and the support team write to each other, and nothing is lost on the way', async () => {
  const words = 'The waveform stays grey.\nOnly for long mixes.';
  await open('/support');
  await write(words);
  // The browser itself tries several times.
  cloud.troubles = { '/support/ticket': Array(20).fill('connection lost') };
  await press('Send');
  await reads('Failed to create ticket');
  cloud.troubles = {};
  await open('/home');
  await open('/support');
  // The words are not typed again after coming back: the form has to have kept them, which the
  // check of the ticket's text proves.
  await page.locator('form button[type=submit]:enabled').wait();
  // Both clicks happen inside the page, with no pause between them in which the test could wait
  // for an answer. Still only one ticket may come of it.
  await page.$eval('form button[type=submit]', (send) => {
    for (const _click of ['one', 'another']) (send as HTMLElement).click();
  });
  await reads('Kim Miller');

  expect(desk.tickets).toHaveLength(1);
  const [ticket] = desk.tickets;
  // Forms are sent with CRLF line breaks, so the carriage returns are dropped before comparing.
  expect(ticket?.messages.map(({ body }) => body?.replaceAll('\r', ''))).toEqual([words]);
  // The only file at this point is the one sent with the first message: the application's log,
  // compressed with gzip.
  const [log = new Blob()] = desk.files.values();
  expect(gunzipSync(await log.arrayBuffer()).toString()).toContain('Startup pipeline complete');

  // A screenshot is a real picture, so the wait below for a width above 0 shows that the
  // attachment has been loaded and drawn.
  desk.reply('Like this?', new File([new Uint8Array(await page.screenshot())], 'grey.png', { type: 'image/png' }));
  await write('Yes');
  cloud.troubles = { [`/support/ticket/${ticket?.id}/message`]: ['answer lost'] };
  await press('Send');
  await page.waitForFunction(() => document.querySelector<HTMLTextAreaElement>('form textarea')?.value === '');
  await page.waitForFunction(
    () => (document.querySelector<HTMLImageElement>('main [role=log] img')?.naturalWidth ?? 0) > 0,
  );
  // Exactly three messages: the user's with the log, the team's with the picture, and "Yes"
  // without a file. Had the lost answer led to a second copy, there would be four.
  expect(ticket?.messages.map(({ hasAttachment }) => hasAttachment)).toEqual([true, true, false]);

  // This is the desk's own ticket, so the application meets the new status in the cloud's next
  // answers.
  Object.assign(ticket ?? {}, { status: 'closed' });
  await write('Thank you!');
  await press('Send');
  await press('New Ticket');
  // Written before leaving the page and sent after coming back, so the draft of a further ticket
  // has to survive as well.
  await write('Something else.');
  await open('/home');
  await open('/support');
  await press('Send');
  await expect.poll(() => desk.tickets.length).toBe(2);
});
