/*
 * Sends generated songs through the real engine in a Chromium shell and checks the tempo, first
 * beat and length that it finds. One shell, page server and engine serve all the cases, and ffmpeg
 * must be installed to make the songs.
 */
import { execFileSync } from 'node:child_process';
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { createChromiumShell } from '../../platform/chromium';
import { installDesktopShell, type ShellWindow } from '../../platform/desktop-shell';
import { builtFile } from '../built-file';
import { createLocalServer, type PageServer } from '../shell/page-server';
import { AudioEngineManager } from './audio-engine-manager';

const SECONDS = 20;
let folder: string;
let pages: PageServer;
let window: ShellWindow;
const engine = new AudioEngineManager(() => SECONDS);

beforeAll(async () => {
  folder = mkdtempSync(join(tmpdir(), 'harbenlow-analysis-'));
  pages = await createLocalServer();
  const scripts = { bridgeScript: builtFile('bridge.js'), pageScript: builtFile('shell-page.js') };
  const shell = createChromiumShell({
    appName: 'Harbenlow',
    appVersion: '1.0.0',
    isPackaged: false,
    pages,
    ...scripts,
  });
  // The engine reaches its hidden page through the installed shell, so this comes before the first
  // job.
  installDesktopShell(shell);
  shell.process.userDataFolder = join(folder, 'data');
  mkdirSync(shell.process.userDataFolder);
  window = await shell.windows.create({ width: 900, height: 600, show: false });
});
afterAll(async () => {
  // The engine goes first, as its page lives in the shell; the folder goes last, as it holds the
  // shell's data.
  engine.destroy();
  await window.destroy();
  await pages.close();
  rmSync(folder, { recursive: true, force: true });
});

/** A beep on each beat, the first after half a second. */
function makeBeeps(name: string, bpm: number): string {
  const path = join(folder, name);
  // Zero on each beat: at 120 beats a minute it is `mod(t-0.5+0.5, 0.5)`, which is zero at 0.5, 1
  // and 1.5 seconds. The backslash keeps ffmpeg from reading the comma as the end of a filter.
  const sinceBeat = `mod(t-0.5+${60 / bpm}\\,${60 / bpm})`;
  // Sounds for 0.03 seconds from each beat. At 180 beats a minute the pattern would also start one
  // at 0.167 seconds, which `gte` silences.
  const sound = `aevalsrc=0.8*sin(2*PI*1000*t)*lt(${sinceBeat}\\,0.03)*gte(t\\,0.5):s=44100:d=${SECONDS}`;
  execFileSync('ffmpeg', ['-v', 'error', '-f', 'lavfi', '-i', sound, '-ac', '2', path]);
  return path;
}

const analyze = (filePath: string) =>
  engine.submitJob({ jobId: filePath, filePath, analysisTypes: ['triband-waveform'], options: {} });

it.each([
  ['a.wav', 70],
  ['b.mp3', 85],
  ['c.m4a', 96],
  ['d.mp4', 110],
  ['e.flac', 120],
  ['f.ogg', 128],
  ['g.aac', 140],
  ['h.aiff', 155],
  ['i.aif', 174],
  ['j.mp3', 180],
])('analyses %s, which has %d beats a minute', async (name, bpm) => {
  const result = await analyze(makeBeeps(name, bpm));
  // The defaults let a failed analysis fail at the expectations below instead of throwing here.
  const { detectedBpm = 0, firstBeatTime = 0, duration = 0, low } = result.results.tribandWaveform ?? {};
  expect(Math.abs(detectedBpm - bpm)).toBeLessThan(0.1);
  // Such files alone keep the silence that the encoder puts before the sound.
  const silence = name.endsWith('.aac') ? 0.023 : 0;
  // Without encoder silence, a first beat from 0.468 to 0.478 seconds passes.
  expect(Math.abs(firstBeatTime + 0.027 - silence - 0.5)).toBeLessThan(0.005);
  expect(duration).toBeCloseTo(SECONDS, 0);
  expect(low).toHaveLength(10_800);
});

it('says what is wrong with a file that holds no sound', async () => {
  // The extension gets it past the path check, so it is the decoding that fails.
  const path = join(folder, 'noise.mp3');
  writeFileSync(path, 'not a song');
  expect(await analyze(path)).toEqual({
    jobId: path,
    success: false,
    error: 'Unable to decode audio data',
    results: {},
  });
});
