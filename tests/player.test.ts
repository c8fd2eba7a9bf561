/*
 * Plays songs in the real page and checks cue points, loops, keys and mouse against what the
 * application has stored. The set-up chooses a DJ application, under which cue points and loops
 * are kept, and starts a song of one minute. Nearly every test goes on from the state that the one
 * before left: the zoom, whether the song plays, and the number of cue points. The last three use
 * files that are empty, cut off or tagged anew.
 */
import { truncateSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { ElementHandle, Page } from 'puppeteer-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type Application, untilUncovered } from './application';
import { makeUserFolder, removeFolder } from './folders';
import { makeLibrary, openLibrary } from './music-library';
import { makeSampleAudio } from './sample-audio';
import { userOf } from './user';

const home = makeUserFolder();
/**
 * Track 1 has to be `song.mp3`; a later test likewise counts on `zero.mp3` being track 2.
 */
const owner = { trackId: 1, djAppSlug: 'virtualdj' } as const;
let application: Application;
let page: Page;

beforeAll(async () => {
  await makeSampleAudio(join(home, 'song.mp3'), { seconds: 60, tags: { title: 'Song', TBPM: 120 } });
  writeFileSync(join(home, 'zero.mp3'), '');
  await makeSampleAudio(join(home, 'zz-cut.mp3'), { seconds: 60 });
  // The beginning of the file stays and the rest is missing, so the sound ends long before the
  // minute is over.
  truncateSync(join(home, 'zz-cut.mp3'), 20_000);
  await makeSampleAudio(join(home, 'zz-retagged.m4a'), { seconds: 60 });
  // The DJ application is entered before the start, so that the menu can offer it and cue points
  // can belong to it.
  makeLibrary(home, home, (library) => {
    library.run('INSERT INTO dj_apps (slug, name) VALUES (?, ?)', [owner.djAppSlug, 'VirtualDJ']);
  });
  ({ application, page } = await openLibrary(home));
  await page.locator('[aria-label^="select DJ application for cue points"]').click();
  await page.locator('[role=menu] ::-p-text(Virtual DJ)').click();
  // An open menu could catch the clicks that follow.
  await page.waitForFunction(() => document.querySelector('[role=menu]') === null);
  await page.locator('nav a[href="/music/my-music"]').click();
  await page.locator('tbody button[aria-label="Play"]').click();
  await page.waitForFunction(() => /0:0[1-9] \/ 1:00/.test(document.body.textContent));
});
afterAll(async () => {
  await application.stop();
  await removeFolder(home);
});

const { press } = userOf(() => page);
const find = async (name: string) => (await page.waitForSelector(`::-p-aria([name="${name}"])`)) as ElementHandle;
/**
 * Gives the centre of an element and its width, in pixels of the page. An element without a box
 * gives zeros.
 */
const middleOf = async (name: string) => {
  const { x, y, width, height } = (await (await find(name)).boundingBox()) ?? { x: 0, y: 0, width: 0, height: 0 };
  return { x: x + width / 2, y: y + height / 2, width };
};
/** The waveform follows in the next frame. */
const drawn = () =>
  page.evaluate(() => new Promise((done) => requestAnimationFrame(() => requestAnimationFrame(done))));
const cuePoints = () => application.ask('dj:track:get-cue-points-by-app', owner);
const loops = () => application.ask('dj:track:get-loops-by-app', owner);

test('a cue point lands where the mouse is, at every zoom', async () => {
  const waveform = await middleOf('Waveform');
  // The waveform shows the whole minute at first. A quarter of its width left of the middle is a
  // quarter of the song, thus 15 seconds.
  const x = waveform.x - waveform.width / 4;
  await page.keyboard.press('Space');
  // A look into a track that stands still ends where it began.
  await page.mouse.move(x, waveform.y);
  await page.mouse.down();
  // The mouse is let go 100 pixels further right, yet the cue point has to be at `x`, where it was
  // pressed.
  await page.mouse.move(x + 100, waveform.y, { steps: 5 });
  await page.mouse.up();
  await page.keyboard.press('1');
  // A precision of -0.5 allows about 1.6 pixels of difference; the -2 below allows 50
  // milliseconds.
  expect((await middleOf('Cue point 1')).x).toBeCloseTo(x, -0.5);
  await expect.poll(cuePoints).toMatchObject([{ index: 0, positionMs: expect.closeTo(15_000, -2) }]);

  await page.keyboard.press('+');
  await drawn();
  await page.mouse.click(waveform.x + 200, waveform.y);
  await page.keyboard.press('2');
  // After zooming in, the width stands for 60 / 32 = 1.875 seconds. At 1000 pixels, the 200
  // between the two cue points would be 375 milliseconds.
  const secondsPerPixel = 60 / 32 / waveform.width;
  const [first, second] = await cuePoints();
  expect((second?.positionMs ?? 0) - (first?.positionMs ?? 0)).toBeCloseTo(200_000 * secondsPerPixel, -1);
  expect((await middleOf('Cue point 2')).x - (await middleOf('Cue point 1')).x).toBeCloseTo(200, -0.5);
});

test('a loop is made, dragged and named, and its changes are kept', async () => {
  // One beat at 120 BPM lasts 500 milliseconds. Dragging the end 100 pixels to the left must bring
  // the loop below 400.
  await page.locator('::-p-xpath(//button[text()="1"][contains(@title, "beat")])').click();
  const end = await middleOf('Loop 1 end — drag to resize');
  await page.mouse.move(end.x, end.y);
  await page.mouse.down();
  await page.mouse.move(end.x - 100, end.y, { steps: 5 });
  await page.mouse.up();
  // The end now lies at `end.x - 100`, so this click falls 50 pixels inside the loop.
  await page.mouse.click(end.x - 150, end.y, { button: 'right' });
  await page.locator('[role=menu] ::-p-text(Edit loop)').click();
  await page.locator('::-p-aria([name="Name (optional)"])').fill('Hook');
  await page.keyboard.press('Escape');
  await expect.poll(loops).toMatchObject([{ name: 'Hook', isActive: true }]);
  const [{ startMs, endMs } = { startMs: 0, endMs: 0 }] = await loops();
  expect(endMs - startMs).toBeLessThan(400);

  await press('Edit loop 1');
  // One press of Enter is one step of 10 milliseconds, which the stored end must show.
  await (await find('Nudge out earlier (hold to repeat)')).press('Enter');
  await expect.poll(loops).toMatchObject([{ endMs: endMs - 10 }]);
  await page.keyboard.press('Escape');
});

test('a held cue point plays on after Space, also when the button of its row was clicked last', async () => {
  // Other rows have a Play button too; `data-active` narrows the search to the one in use.
  const inRow = (name: string) => page.locator(`tbody button[data-active][aria-label="${name}"]`);
  // Two clicks leave the song paused and the focus on this button. Space could then press the
  // button as well as reach the player, and the two would cancel each other out.
  await inRow('Play').click();
  await inRow('Pause').click();
  await inRow('Play').wait();
  await page.keyboard.down('1');
  await inRow('Pause').wait();
  // Space comes while the digit is still down, so letting go of it must no longer stop the song.
  await page.keyboard.press('Space');
  await page.keyboard.up('1');
  // The check below looks only once, so a stop caused by the released key needs time to show.
  await drawn();
  expect(await page.$('tbody button[data-active][aria-label="Pause"]')).not.toBeNull();
});

test('neither a new cue point nor the volume takes the keys from the player', async () => {
  const shows = (name: string) => page.locator(`section button[aria-label="${name}"]`).wait();
  // The previous test left the song playing, and the Space below has to pause it although a dialog
  // has just opened.
  await shows('Pause');
  await press('Set cue 3 at the playhead');
  await find('Edit Cue Point');
  await page.keyboard.press('Space');
  await shows('Play');
  await page.locator('::-p-aria([name="Name (optional)"])').click();
  // Inside the field the same key must write a space, not start the player.
  await page.keyboard.type('The drop');
  await page.keyboard.press('Enter');
  await expect.poll(async () => (await cuePoints())[2]?.name).toBe('The drop');

  // The pointer has to be over the button before the slider is looked for.
  await page.hover('button[aria-label="Mute"]');
  const volume = await middleOf('Volume');
  await page.mouse.move(volume.x, volume.y);
  await page.mouse.down();
  await page.mouse.move(volume.x, volume.y - 20, { steps: 3 });
  await page.mouse.up();
  // After the drag the focus may be on the slider, but Space still has to start the song that was
  // paused above.
  await page.keyboard.press('Space');
  await shows('Pause');

  await press('Edit cue 3');
  await page.locator('[role=dialog] button ::-p-text(Delete)').click();
  // Leaves the two cue points that the test of the closed player counts.
  await expect.poll(cuePoints).toHaveLength(2);
});

test('a song that is dragged to its end and back plays on', async () => {
  // Undoes the earlier zoom, so that the middle is 0:30 again and a full width to the right goes
  // past the end.
  await page.keyboard.press('-');
  await drawn();
  const { x, y, width } = await middleOf('Waveform');
  await page.mouse.move(x, y);
  await page.mouse.down();
  await page.mouse.move(x + width, y, { steps: 5 });
  await page.waitForFunction(() => document.body.textContent.includes('1:00 / 1:00'));
  // It ends a moment after it is there.
  await new Promise((resolve) => setTimeout(resolve, 300));
  await page.mouse.move(x, y);
  await page.mouse.up();
  // The mouse returns to 0:30, so only a song that plays on reaches 0:31.
  await page.waitForFunction(() => document.body.textContent.includes('0:31 / 1:00'));
});

test('the digits touch no cue point once the player is closed', async () => {
  await press('Close the player');
  // Digit 3 has no cue point now and would set one if the player still listened; digit 1 has one
  // already.
  await page.keyboard.press('3');
  await page.keyboard.press('1');
  await page.locator('nav a[href="/music/manage-folders"]').click();
  await page.locator('nav a[href="/music/my-music"]').click();
  expect(await cuePoints()).toHaveLength(2);
});

test('a song that cannot be played gets no cue point at its beginning', async () => {
  await page.locator('::-p-xpath(//tr[contains(., "zero")]//button[@aria-label="Play"])').click();
  await page.waitForSelector('::-p-text(cannot play this kind of file)');
  await page.keyboard.press('1');
  // The later `trackId` replaces the one from `owner`, so this asks about `zero.mp3` under the
  // same DJ application.
  expect(await application.ask('dj:track:get-cue-points-by-app', { ...owner, trackId: 2 })).toEqual([]);
});

test('a song that was cut off stops where it ends, and does not begin again', async () => {
  await page.locator('::-p-xpath(//tr[contains(., "zz-cut")]//button[@aria-label="Play"])').click();
  await page.waitForFunction(() => document.body.textContent.includes('1:00 / 1:00'));
  // The button reads Play only while the song stands still; one that began again would show Pause.
  await page.waitForSelector('section button[aria-label="Play"]');
});

test('a song that has got new tags plays after the page was loaded anew', async () => {
  /** As the first song of its page. */
  const play = async () => {
    await page.reload();
    await untilUncovered(page);
    await page.locator('::-p-xpath(//tr[contains(., "zz-retagged")]//button[@aria-label="Play"])').click();
    await page.waitForFunction(() => /0:0[1-9] \/ 1:00/.test(document.body.textContent));
  };
  await play();
  // Writes other bytes to the same path while the application runs, so whatever the page kept of
  // the old file no longer fits.
  await makeSampleAudio(join(home, 'zz-retagged.m4a'), { seconds: 60, tags: { album: 'New' } });
  await play();
});
