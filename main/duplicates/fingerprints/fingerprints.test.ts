/*
 * Tests fingerprinting from the tracks of a fresh library to the stored rows. The first test has
 * ffmpeg make real songs, listens to them with the `fpcalc` that is found, and then scans for
 * duplicates, so both programs must be installed. The second puts a shell script in the place of
 * `fpcalc` to control when a file is done.
 */
import { execFileSync } from 'node:child_process';
import { chmodSync, rmSync, writeFileSync } from 'node:fs';
import { afterEach, beforeEach, expect, it } from 'vitest';
import type { FingerprintProgress } from '../../../common/fingerprints';
import { openTestLibrary, type TestLibrary } from '../testing';
import { FingerprintGenerationService } from './fingerprint-generation';

let library: TestLibrary;
/**
 * Exactly the smallest size that the repository takes, so one byte less is passed over.
 */
const fileSize = 1024 * 1024;
beforeEach(async () => {
  library = await openTestLibrary();
});
afterEach(() => library.close());

/** Half a minute of a melody: another number is another song. */
function addSong(name: string, melody: number): number {
  const id = library.addTrack(name, { artist: ['Blue Canal'], title: `Song (${name})`, fileSize });
  // With melody 3, three notes sound each second, and note n has 300 + 40 * (3n mod 11) Hz: 300,
  // 420, 540, 660, then 340, as 12 mod 11 is 1. The backslash keeps ffmpeg from reading the comma
  // as the end of the filter.
  const tone = `sin(2*PI*t*(300+40*mod(floor(t*${melody})*${melody}\\,11)))`;
  const source = ['-f', 'lavfi', '-i', `aevalsrc=${tone}:d=30`];
  execFileSync('ffmpeg', ['-v', 'error', '-y', ...source, library.pathOf(name)]);
  return id;
}

it('listens to every song, and tells by that which are the same', async () => {
  const [mp3, flac, other] = [addSong('1.mp3', 3), addSong('2.flac', 3), addSong('3.mp3', 7)];
  const junk = library.addTrack('4 junk.mp3', { fileSize });
  library.addTrack('5 jingle.mp3', { fileSize: fileSize - 1 });
  library.addTrack('6 gone.mp3', { fileSize });
  rmSync(library.pathOf('6 gone.mp3'));

  expect(await library.services.generation.generate()).toBe('complete');
  // Coverage counts all six tracks, also the small one and the one whose file is gone: 3 of 6 is
  // 50.
  expect(await library.ask('fingerprint:get-stats')).toMatchObject({ completed: 3, failed: 1, coverage: 50 });
  expect(await library.ask('fingerprint:get-by-track', junk)).toMatchObject({ status: 'failed', fingerprint: '' });
  const heard = await library.ask('fingerprint:get-batch', [mp3, flac, other, junk]);
  expect(heard.map(({ trackId, duration }) => [trackId, Math.round(duration)])).toEqual([
    [mp3, 30],
    [flac, 30],
    [other, 30],
  ]);
  const progress = library.window.payloads('fingerprint:generate-progress') as FingerprintProgress[];
  // Five are begun, since only the jingle is left out beforehand. The file that is gone counts
  // neither as processed nor as failed, so the run ends at four.
  expect(progress[0]).toMatchObject({ isGenerating: true, phase: 'analyzing', totalTracks: 5 });
  expect(progress.at(-1)).toMatchObject({
    isGenerating: false,
    phase: 'complete',
    processedTracks: 4,
    failedTracks: 1,
  });

  // The titles are alike up to their bracket, so all three songs are compared and only the sound
  // can tell the third one apart.
  await library.ask('duplicates:scan-start', {});
  const pairs = (await library.ask('duplicates:groups-get', {})).clusters[0]?.groups ?? [];
  const sameSound = pairs.filter(({ fingerprintScore }) => (fingerprintScore ?? 0) > 85);
  expect(sameSound).toMatchObject([
    { track1Path: library.pathOf('1.mp3'), track2Path: library.pathOf('2.flac'), confidence: 'high' },
  ]);
});

it('keeps what it has heard when it is stopped, and tries failed files again when asked', async () => {
  // The path is `$2` because `-json` comes before it. With `exec`, the sleep takes the place of
  // the shell, so that ending the process ends the sleep too.
  const fpcalc = library.pathOf('fpcalc');
  // Listens to the first file at once, and to the second one for ever.
  writeFileSync(
    fpcalc,
    `#!/bin/sh\ncase "$2" in *1.mp3) echo '{"fingerprint":"AQ","duration":9}';; *) exec sleep 60;; esac`,
  );
  chmodSync(fpcalc, 0o755);
  const { fingerprints } = library.services;
  const generation = new FingerprintGenerationService(fingerprints, fpcalc);
  for (const name of ['1.mp3', '2.mp3']) library.addTrack(name, { fileSize });
  const run = generation.generate();
  // The first call marks itself as running before it first waits, so this holds without any delay.
  expect(await generation.generate()).toBe('already running');
  await expect.poll(() => generation.getProgress().processedTracks).toBe(1);
  generation.cancel();
  expect(await run).toBe('complete');
  // One result is far below the fifty that are saved at a time, so it is the save at the end of a
  // stopped run that stores it. The file that was cut short is no failure.
  expect(fingerprints.getStats()).toMatchObject({ completed: 1, failed: 0 });

  fingerprints.save([{ trackId: 2, errorMessage: 'fpcalc timed out after 60000ms' }]);
  expect(await fingerprints.getTracksWithoutFingerprints()).toEqual([]);
  expect(await fingerprints.getTracksWithoutFingerprints({ retryFailed: true })).toMatchObject([{ id: 2 }]);
  // Another song has taken the place of the first.
  const modifiedAt = new Date(Date.now() + 60_000);
  // Both tracks change, but only a completed one can be outdated: 200 seconds against the stored 9
  // is more than the 3 allowed, and the file is newer than its row.
  library.db.run("UPDATE tracks SET tags = json_set(tags, '$.duration', 200), fileModifiedAt = ?", [modifiedAt]);
  expect(await fingerprints.getTracksWithoutFingerprints()).toMatchObject([{ id: 1 }]);
  rmSync(fpcalc);
  expect(await generation.generate()).toBe('no program');
});
