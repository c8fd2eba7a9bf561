/*
 * Sends waveform requests through a test shell to a test database, from the handlers down to the
 * stored bytes. Track 7 is the only one, and the tests run in order on its row. The first saves a
 * waveform and empties the tags, and the last builds on what that left.
 */
import { afterAll, beforeAll, expect, it } from 'vitest';
import { TRIBAND_WAVEFORM_VERSION, type TribandWaveform } from '../../common/audio';
import { installTestShell, type TestShell } from '../../platform/testing';
import { openTestDatabase } from '../database/testing';
import { setAuthenticated } from '../shell/requests';
import { setupWaveformHandlers } from './waveform-handlers';
import { WaveformRepository } from './waveform-repository';

let shell: TestShell;
let library: ReturnType<typeof openTestDatabase>;

beforeAll(() => {
  shell = installTestShell();
  library = openTestDatabase();
  library.run("INSERT INTO folders (id, path) VALUES (1, '/Music')");
  library.run(
    `INSERT INTO tracks (id, filePath, folderId, isVideo, tags) VALUES (7, '/Music/a.mp3', 1, 0, '{"duration":200.1}')`,
  );
  setupWaveformHandlers(new WaveformRepository(library));
  setAuthenticated(true);
});
afterAll(() => {
  setAuthenticated(false);
  library.close();
});

/**
 * These numbers pass through the encoder's 32-bit floats unchanged, so `toEqual` can hold; 0.1
 * would come back different. The duration is 0.025 s off the tag's 200.1, within the 2 s allowed.
 */
const waveform: TribandWaveform = {
  low: Uint8Array.of(0, 255, 3),
  mid: Uint8Array.of(4, 5, 6),
  high: Uint8Array.of(7, 8, 9),
  bins: 3,
  duration: 200.125,
  sampleRate: 44_100,
  version: TRIBAND_WAVEFORM_VERSION,
  firstBeatTime: -0.015625,
  detectedBpm: 128,
  beatgridConfidence: 0.5,
};
const save = (waveformData: TribandWaveform, trackId = 7) =>
  shell.invoke('track:saveWaveform', { trackId, waveformData });
const get = (trackId = 7) => shell.invoke('track:getWaveform', { trackId });

it('keeps a waveform with its track until the file has another length', async () => {
  expect(await get()).toBeNull();
  expect(await save(waveform)).toEqual({ success: true });
  expect(await get()).toEqual(waveform);
  // 200.125 - 187 is 13.125 s, so the waveform is held back, but it stays stored.
  library.run(`UPDATE tracks SET tags = '{"duration":187}'`);
  expect(await get()).toBeNull();
  library.run("UPDATE tracks SET tags = '{}'");
  expect(await get()).toEqual(waveform);
});

// Track 8 passes the checks and is refused only because the update changes no row.
it.each([
  ['of no track', waveform, 8],
  ['of something that is no track', waveform, 1.5],
  ['without bins', { ...waveform, bins: 0 }, 7],
  ['with too many bins', { ...waveform, bins: 16_385 }, 7],
  ['with a band that is too short', { ...waveform, mid: Uint8Array.of(4, 5) }, 7],
])('refuses a waveform %s', async (_fault, faulty, trackId) => {
  expect(await save(faulty, trackId)).toEqual({ success: false });
});

// After the 20 header bytes these leave 0, 5/3 and 1 bins; the last fails on its sample rate of 0.
it.each([
  ['is too short', Buffer.alloc(20)],
  ['has bands of different lengths', Buffer.alloc(25, 1)],
  ['has no sample rate', Buffer.alloc(23)],
])('takes what %s for no waveform', async (_fault, bytes) => {
  // The version from the first test's save is still in the row, so the query finds these bytes and
  // the decoder has to refuse them.
  library.run('UPDATE tracks SET waveformData = ?', [bytes]);
  expect(await get()).toBeNull();
});
