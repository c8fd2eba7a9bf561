/*
 * Encodes synthetic songs with ffmpeg and checks which of them viewAsMp4 turns into an MP4. The
 * view is read through an open file handle, written to disk and decoded again after a jump, then
 * its samples are compared with those of the plain MP3 decoded from its start. Songs that must
 * keep their own form give undefined instead.
 */
import { execFileSync } from 'node:child_process';
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { open } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, it } from 'vitest';
import { viewAsMp4 } from './mp3-as-mp4';

const RATE = 44_100;
const folder = mkdtempSync(join(tmpdir(), 'harbenlow-mp3-'));
afterAll(() => rmSync(folder, { recursive: true, force: true }));

/** A rising tone, loud noise in its second half: each moment sounds different, and the bit rate varies. */
function makeSong(name: string, ...output: string[]): string {
  const path = join(folder, name);
  const sound = `aevalsrc=0.3*sin(2*PI*(300*t+10*t*t))+0.3*gt(t\\,10)*(random(0)-0.5):d=20:s=${RATE}`;
  execFileSync('ffmpeg', ['-v', 'error', '-y', '-f', 'lavfi', '-i', sound, ...output, path]);
  return path;
}

function decode(path: string, ...from: string[]): Int16Array {
  // The copy gives a buffer that holds just the output from offset 0, whereas a Buffer may be a
  // slice of a larger one. Twenty seconds of mono take 20 * 44,100 * 2 = 1,764,000 bytes, more
  // than the default maxBuffer of 1 MiB.
  const { buffer } = new Uint8Array(
    execFileSync('ffmpeg', ['-v', 'error', ...from, '-i', path, '-f', 's16le', '-'], { maxBuffer: 1e8 }),
  );
  return new Int16Array(buffer);
}

async function view(path: string): Promise<Buffer | undefined> {
  const file = await open(path);
  const mp4 = await viewAsMp4(path, file);
  const parts: Buffer[] = [];
  if (mp4) {
    // In two parts, as a player asks for them.
    for await (const part of mp4.read(0, 99_999)) parts.push(part);
    for await (const part of mp4.read(100_000, mp4.size - 1)) parts.push(part);
  }
  // The view's streams leave the handle open, so it is closed here, after the last read.
  await file.close();
  return mp4 && Buffer.concat(parts);
}

it.each([
  ['with', '1'],
  ['without', '0'],
])('shows a song of variable bit rate %s an index with each moment in its place', async (_what, xing) => {
  const path = makeSong(`song-${xing}.mp3`, '-q:a', '2', '-write_xing', xing, '-metadata', 'title=Song');
  const shown = join(folder, `${xing}.m4a`);
  writeFileSync(shown, (await view(path)) ?? '');
  const song = decode(path);
  for (const second of [3, 12, 19]) {
    const jumped = decode(shown, '-ss', String(second));
    // Not the very first samples: a frame needs some of those before it.
    const part = jumped.subarray(RATE / 4, RATE / 4 + 500).join();
    const at = (lag: number) => (second + 0.25) * RATE + lag;
    // Lags run from -45 to 44 samples, about a millisecond either way. For second 3 the search
    // centres on sample 3.25 * 44,100 = 143,325.
    const lags = Array.from({ length: 90 }, (_, index) => index - 45);
    expect(lags.some((lag) => song.subarray(at(lag), at(lag) + 500).join() === part)).toBe(true);
  }
});

it('leaves a song of constant bit rate as it is', async () => {
  expect(await view(makeSong('constant.mp3', '-b:a', '128k'))).toBeUndefined();
  // Without an info frame, only comparing the bit rates of all frames shows that they are
  // constant.
  expect(await view(makeSong('bare.mp3', '-b:a', '128k', '-write_xing', '0'))).toBeUndefined();
});

it('shows a mix of an hour as well, but none that is damaged near its end', async () => {
  // A tag or info frame in each copy would interrupt the run of frames where copies meet. 180
  // copies of 20 seconds make the hour.
  const song = readFileSync(makeSong('part.mp3', '-q:a', '9', '-write_xing', '0', '-id3v2_version', '0'));
  const mix = Buffer.concat(Array<Buffer>(180).fill(song));
  const path = join(folder, 'mix.mp3');
  writeFileSync(path, mix);
  expect((await view(path))?.length).toBeGreaterThan(mix.length);
  // The 50,000 bytes from the gap onwards would pass as old tags by their length, so the frames
  // found behind the gap must decide.
  writeFileSync(path, mix.fill(0, mix.length - 50_000, mix.length - 49_000));
  expect(await view(path)).toBeUndefined();
});
