/*
 * Calculates tracks whose tempo and first beat are known exactly, and compares these with what
 * `detectBeatGrid` finds. A `Sound` gives the value of one sample; `withIntro` and `withUpbeat`
 * wrap another one and replace its first beats, and `play` turns the outcome into samples. The
 * cases go from plain beeps through songs with misleading sounds to input that has no beat to
 * find.
 */
import { describe, expect, it } from 'vitest';
import { detectBeatGrid } from './beat-grid-detector';

const SAMPLE_RATE = 44_100;
/** The stored first beat lies this much before the sound, in seconds. */
const FIRST_BEAT_LEAD = 0.027;

/**
 * `second` counts from the start of the track and `sinceBeat` from the latest beat. `beat` is 0 at
 * the first beat, and `period` is the length of a beat in seconds.
 */
type Sound = (second: number, sinceBeat: number, beat: number, period: number) => number;

/**
 * The sine runs on the time of the track, not of the beat, so the tempo decides how sharply a beep
 * begins. At 128 bpm a beat lasts 468.75 cycles of 1000 hertz: beats 0 and 2 begin where the sine
 * crosses zero, beats 1 and 3 at its peak, with a jump.
 */
const beep = (hertz: number, seconds: number): Sound => {
  return (second, sinceBeat) => (sinceBeat < seconds ? 0.8 * Math.sin(2 * Math.PI * hertz * second) : 0);
};
/** A drum machine with a bass drum, hi-hats between the beats, and nothing but a chord for a while. */
const song: Sound = (second, sinceBeat, beat, period) => {
  const chord = 0.05 * (Math.sin(2 * Math.PI * 220 * second) + Math.sin(2 * Math.PI * 330 * second));
  // Beats 41 to 71 have no drum, which is 15 seconds at 124 bpm. The grid has to hold across them.
  if (beat > 40 && beat < 72) return chord;
  const drum = 0.7 * Math.sin(2 * Math.PI * 55 * sinceBeat) * Math.exp(-18 * sinceBeat);
  // Far above what the sample rate can hold, so it folds down to a tone of about 17 kilohertz.
  // Unlike random noise, it is the same in every run.
  const hiss = Math.sin(second * 1e6);
  const sinceHiHat = sinceBeat - period / 2;
  const hiHat = sinceHiHat > 0 ? 0.08 * hiss * Math.exp(-60 * sinceHiHat) : 0;
  return chord + drum + 0.25 * hiss * Math.exp(-300 * sinceBeat) + hiHat;
};
/** Its bass drum begins softly, and the hi-hats between the beats are the sharpest sound. */
const softDrum: Sound = (second, sinceBeat, _beat, period) => {
  const drum = 0.7 * Math.sin(2 * Math.PI * 55 * sinceBeat) * Math.exp(-14 * sinceBeat);
  const sinceHiHat = sinceBeat - period / 2;
  return drum + (sinceHiHat > 0 ? 0.25 * Math.sin(second * 1e6) * Math.exp(-60 * sinceHiHat) : 0);
};
/** For some beats, there are only loud hi-hats between them. */
const withIntro = (sound: Sound, beats: number): Sound => {
  return (second, sinceBeat, beat, period) => {
    const sinceHiHat = sinceBeat - period / 2;
    if (beat >= beats) return sound(second, sinceBeat, beat, period);
    return sinceHiHat > 0 ? 0.2 * Math.sin(second * 1e6) * Math.exp(-20 * sinceHiHat) : 0;
  };
};
/** Four beats of silence, but for a snare in the last one. */
const withUpbeat = (sound: Sound, at: number): Sound => {
  return (second, sinceBeat, beat, period) => {
    if (beat >= 4) return sound(second, sinceBeat, beat, period);
    // Negative until the snare begins. With `at` 0.7 it lies 0.3 beats before beat 4, neither on a
    // beat nor halfway between two, so the grid must not start from it.
    const sinceSnare = sinceBeat - at * period;
    return beat === 3 && sinceSnare > 0 ? 0.5 * Math.sin(second * 1e6) * Math.exp(-15 * sinceSnare) : 0;
  };
};

function play(sound: Sound, { bpm = 120, firstBeat = 0.5, seconds = 30 }): Float32Array {
  const period = 60 / bpm;
  return Float32Array.from({ length: seconds * SAMPLE_RATE }, (_, index) => {
    const sinceFirst = index / SAMPLE_RATE - firstBeat;
    // Counts from `firstBeat`: at 120 bpm and 0.5, the sample at 1.2 seconds is in beat 1, 0.2
    // seconds after it began. Negative numbers never reach a `Sound`, as all before the first beat
    // is silent.
    const beat = Math.floor(sinceFirst / period);
    return sinceFirst < 0 ? 0 : sound(index / SAMPLE_RATE, sinceFirst - beat * period, beat, period);
  });
}

describe('the tempo and the first beat', () => {
  it.each([
    ['short beeps', beep(1000, 0.02), { bpm: 70 }],
    ['short beeps', beep(1000, 0.02), { bpm: 96 }],
    ['beeps that end as sharply as they begin', beep(1000, 0.05), { bpm: 110 }],
    ['beeps of which every second one begins sharply', beep(1000, 0.02), { bpm: 128 }],
    ['beeps of which every third one begins softly', beep(100, 0.03), { bpm: 180 }],
    ['beeps from the first sample on', beep(1000, 0.02), { bpm: 174, firstBeat: 0 }],
    ['a song with a break', song, { bpm: 124, seconds: 60 }],
    ['a slower song with hi-hats in between', song, { bpm: 100, seconds: 60 }],
    ['a song whose hi-hats are sharper than its bass drum', softDrum, { bpm: 126 }],
  ])('of %s', (_what, sound, options) => {
    const { bpm, firstBeatTime, confidence } = detectBeatGrid(play(sound, options), SAMPLE_RATE, 0);
    expect(Math.abs(bpm - options.bpm)).toBeLessThan(0.1);
    const firstBeat = 'firstBeat' in options ? options.firstBeat : 0.5;
    // Much finer than the 11.6 milliseconds between two values of the onset function, so the place
    // between them counts too. For a beat on the first sample, the stored time is negative, about
    // -0.027.
    expect(Math.abs(firstBeatTime + FIRST_BEAT_LEAD - firstBeat)).toBeLessThan(0.004);
    expect(confidence).toBeGreaterThan(0.6);
  });

  it.each([
    ['hi-hats alone', (sound: Sound): Sound => withIntro(sound, 32)],
    ['a sound before the first beat', (sound: Sound): Sound => withUpbeat(sound, 0.7)],
  ])('of a song that begins with %s', (_what, begin) => {
    const bpm = 126;
    const grid = detectBeatGrid(play(begin(song), { bpm, seconds: 60 }), SAMPLE_RATE, 0);
    expect(Math.abs(grid.bpm - bpm)).toBeLessThan(0.1);
    // How many beats the result lies from the true first one. Any whole number will do, since the
    // intro may move the start but not the grid; 0.02 beats are 9.5 milliseconds at 126 bpm.
    const beats = ((grid.firstBeatTime + FIRST_BEAT_LEAD - 0.5) * bpm) / 60;
    expect(Math.abs(beats - Math.round(beats))).toBeLessThan(0.02);
  });

  it('follow the tags where the sound leaves a choice', () => {
    const samples = play(song, { bpm: 80, seconds: 60 });
    // Pairs of a hint and the tempo expected for it. 160 fits the same onsets at twice the speed,
    // and 320 is above the limit of 300, so it counts as no hint.
    for (const [hint, bpm] of [
      [0, 80],
      [160, 160],
      [80, 80],
      // No song has that tempo.
      [320, 80],
    ] as const) {
      expect(detectBeatGrid(samples, SAMPLE_RATE, hint).bpm).toBeCloseTo(bpm, 1);
    }
  });

  it.each([
    ['silence', new Float32Array(20 * SAMPLE_RATE)],
    ['seven seconds', play(beep(1000, 0.02), { seconds: 7 })],
    ['no sound at all', new Float32Array()],
  ])('are only what the tags say for %s', (_what, samples) => {
    // Seven seconds and the empty track fall short of the eight that are required. The silence is
    // long enough and has to be turned down for its lack of onsets.
    expect(detectBeatGrid(samples, SAMPLE_RATE, 128)).toEqual({ bpm: 128, firstBeatTime: 0, confidence: 0 });
    expect(detectBeatGrid(samples, SAMPLE_RATE, 0)).toEqual({ bpm: 0, firstBeatTime: 0, confidence: 0 });
  });
});
