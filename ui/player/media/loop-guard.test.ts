/*
 * Runs the loop guard on fake timers against media whose position follows the clock, even while
 * `paused` is set. Each jump is noted and then carried out by `seek`, which starts the next round.
 * The lead that the guard learns outlives a single test.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { LoopGuard } from './loop-guard';

/** Plays by the clock of the test. */
class Media {
  paused = false;
  ended = false;
  playbackRate = 1;
  #from = { time: 0, at: performance.now() };
  get currentTime() {
    return this.#from.time + (performance.now() - this.#from.at) / 1000;
  }
  set currentTime(time: number) {
    this.#from = { time, at: performance.now() };
  }
}

let media: Media;
let guard: LoopGuard;
const jumps: number[] = [];
const seek = (seconds: number) => {
  media.currentTime = seconds;
  guard.forget();
};

beforeEach(() => {
  vi.useFakeTimers();
  jumps.length = 0;
  media = new Media();
  guard = new LoopGuard(media, (start) => {
    jumps.push(media.currentTime);
    seek(start);
  });
  guard.guard({ start: 1, end: 1.25 });
});
afterEach(() => vi.useRealTimers());

it('goes round a quarter of a second without being looked at', () => {
  seek(1);
  // Jumping no later than the end, rounds of at most 0.25 s fit eight times into 2 s.
  vi.advanceTimersByTime(2000);
  expect(jumps.length).toBeGreaterThanOrEqual(8);
  expect(Math.min(...jumps)).toBeGreaterThan(1.2);
  expect(Math.max(...jumps)).toBeLessThanOrEqual(1.25);
});

it('pulls back a playhead that ran past the end, and leaves one that was set there', () => {
  seek(1.1);
  // Set without `forget`, so the guard last saw 1.1, inside the loop, and pulls back. `seek(1.3)`
  // records a place past the end and is left alone.
  media.currentTime = 4;
  guard.look();
  expect(jumps).toEqual([4]);
  seek(1.3);
  vi.advanceTimersByTime(2000);
  expect(jumps).toEqual([4]);
});

it('goes back at once when a loop is made that ends at the playhead', () => {
  seek(3.0004);
  guard.guard({ start: 2, end: 3 });
  expect(jumps).toEqual([3.0004]);
});

it('is off without a loop and while the music stands still', () => {
  media.paused = true;
  seek(1.24);
  vi.advanceTimersByTime(2000);
  media.paused = false;
  guard.guard(undefined);
  vi.advanceTimersByTime(2000);
  expect(jumps).toEqual([]);
});
