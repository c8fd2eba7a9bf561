import { copyFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'puppeteer-core';
import { TRIBAND_WAVEFORM_VERSION, type TribandWaveform } from '../../common/audio';
import { makeSampleAudio } from '../../tests/sample-audio';
import type { Bench } from './bench';
import type { Figure, Row } from './row';
import { median } from './timing';

/** One takes 60 to 110 ms, another time half or double of it: a handful would tell nothing. */
const SONGS = 25;
const SONG_SECONDS = 240;
const WAVEFORM = {
  bins: 10_800,
  duration: SONG_SECONDS,
  sampleRate: 44_100,
  version: TRIBAND_WAVEFORM_VERSION,
  firstBeatTime: 0,
  detectedBpm: 128,
  beatgridConfidence: 1,
};
const FRAMES_MS = 3000;

export const player: Row[] = [
  { work: 'Play a track, from the click to the sound', limit: { timesBare: 2.5 }, measure: startSongs },
  { work: 'Follow a track in its zoomed waveform, for each frame', limit: { timesBare: 1.25 }, measure: followSong },
];

interface Song {
  id: number;
  filePath: string;
  title: string;
}

interface OpenSongs {
  page: Page;
  titles: string[];
}

/** My Music, with real songs in the place of some tracks that can be found by their title. */
async function openSongs(bench: Bench): Promise<OpenSongs> {
  const page = await bench.page();
  const songs = findSongs(bench);
  const sound = join(bench.home, 'song.mp3');
  await makeSampleAudio(sound, { seconds: SONG_SECONDS });
  for (const { id, filePath } of songs) {
    copyFileSync(sound, filePath);
    copyFileSync(sound, bareCopyOf(filePath));
    await page.evaluate(keepWaveform, id, WAVEFORM);
  }
  // A page that is loaded anew would first start the whole library again.
  await page.locator('nav a[href="/music/my-music"]').click();
  return { page, titles: songs.map(({ title }) => title) };
}

/** Asking the window for all tracks would count as its memory. */
function findSongs({ collection }: Bench): Song[] {
  const shown = collection.tracks.filter(({ place }) => place !== 'deleted');
  const texts = shown.map(({ tags }) => JSON.stringify(tags).toLowerCase());
  const songs: Song[] = [];
  for (const { id, filePath, place, tags } of shown) {
    if (songs.length === SONGS) break;
    const { title } = tags;
    if (!title || place !== 'here') continue;
    // A search finds the words anywhere. For "Sunday" it would show "Sunday (Remix)" first, which is no real song.
    const words = title.toLowerCase().match(/[\p{L}\p{N}]+/gu) ?? [];
    const found = texts.filter((text) => words.every((word) => text.includes(word)));
    if (found.length === 1) songs.push({ id, filePath, title });
  }
  return songs;
}

/** What was played once is heard sooner, so the bare way has a file of its own. */
const bareCopyOf = (path: string) => path.replace(/\.\w+$/, ' (bare).mp3');
/** The player ends each address in another way, so that it is a new one. */
const bareAddress = (address: string) =>
  address.replace(/([^/?]+)(\?.*)?$/, (_end, path) => encodeURIComponent(bareCopyOf(decodeURIComponent(path))));

async function find(page: Page, title: string): Promise<void> {
  await page.locator('::-p-aria([name="Search tracks"][role="textbox"])').click({ count: 3 });
  await page.keyboard.type(title);
  await page.waitForFunction((text) => document.querySelector('tbody tr')?.textContent?.includes(text), {}, title);
}

const play = (page: Page) => page.locator('tbody button[aria-label="Play"]').click();

/** Runs in the page: its bytes would not come into it as bytes. */
async function keepWaveform(trackId: number, waveform: Omit<TribandWaveform, 'low' | 'mid' | 'high'>): Promise<void> {
  const band = (pace: number) =>
    Uint8Array.from({ length: waveform.bins }, (_, bin) => 128 + 127 * Math.sin(bin * pace));
  const waveformData = { ...waveform, low: band(0.3), mid: band(0.07), high: band(0.011) };
  const ipc = globalThis.RendererBridge?.ipc as { invoke(name: string, ...values: unknown[]): unknown } | undefined;
  const answer = (await ipc?.invoke('track:saveWaveform', { trackId, waveformData })) as { success: boolean };
  if (!answer.success) throw new Error('The library did not keep the waveform');
}

/** The shortest way is a bare element that plays the same file. */
async function startSongs(bench: Bench): Promise<Figure> {
  const { page, titles } = await openSongs(bench);
  const application = await bench.application();
  const bareTimes: number[] = [];
  const figure = await application.watch(async () => {
    const times: number[] = [];
    for (const title of titles) {
      await find(page, title);
      const watch = await page.evaluateHandle(watchNextSound);
      await play(page);
      const { milliseconds, address } = await watch.evaluate(({ sound }) => sound);
      times.push(milliseconds);
      bareTimes.push(await page.evaluate(playBare, bareAddress(address)));
    }
    return median(times);
  });
  return { ...figure, bare: median(bareTimes) };
}

/** Runs in the page. The player's media stand in no document, so they are caught when they are made. */
function watchNextSound() {
  const PlainAudio = globalThis.Audio;
  const sound = new Promise<{ milliseconds: number; address: string }>((resolve) => {
    document.addEventListener(
      'click',
      ({ timeStamp }) => {
        globalThis.Audio = class extends PlainAudio {
          constructor() {
            super();
            globalThis.Audio = PlainAudio;
            const listen = () => {
              if (this.currentTime === 0) setTimeout(listen, 1);
              else resolve({ milliseconds: performance.now() - timeStamp, address: this.src });
            };
            listen();
          }
        };
      },
      { capture: true, once: true },
    );
  });
  return { sound };
}

/** Runs in the page. */
function playBare(address: string): Promise<number> {
  const begin = performance.now();
  const media = new Audio(address);
  return new Promise((resolve, reject) => {
    media.play().catch(reject);
    const listen = () => {
      if (media.currentTime === 0) return void setTimeout(listen, 1);
      media.pause();
      resolve(performance.now() - begin);
    };
    listen();
  });
}

/** The bare time is that of the same page while the music stands still. */
async function followSong(bench: Bench): Promise<Figure> {
  const { page, titles } = await openSongs(bench);
  const application = await bench.application();
  await find(page, titles[0] ?? '');
  await play(page);
  await page.locator('::-p-aria([name="Waveform"])').click();
  await page.keyboard.press('+');
  await page.keyboard.press('+');
  const figure = await application.watch(() => page.evaluate(timeFrame, FRAMES_MS));
  await page.keyboard.press('Space');
  return { ...figure, bare: await page.evaluate(timeFrame, FRAMES_MS) };
}

/** Runs in the page. */
function timeFrame(span: number): Promise<number> {
  return new Promise((resolve) => {
    const begin = performance.now();
    let frames = 0;
    const count = () => {
      frames += 1;
      const time = performance.now() - begin;
      if (time < span) requestAnimationFrame(count);
      else resolve(time / frames);
    };
    requestAnimationFrame(count);
  });
}
