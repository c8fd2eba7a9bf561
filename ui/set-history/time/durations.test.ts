import { expect, test } from 'vitest';
import { formatPlayLength, formatSetDuration } from './durations';

test.each([
  [42, '42s'],
  [59.6, '1:00'],
  [245, '4:05'],
])('%d seconds of a track are %s', (seconds, length) => {
  expect(formatPlayLength(seconds)).toBe(length);
});

test.each([
  [59, '59m'],
  [60, '1h 0m'],
  [125, '2h 5m'],
  [179.6, '3h 0m'],
])('%d minutes of a set are %s', (minutes, duration) => {
  expect(formatSetDuration(minutes * 60)).toBe(duration);
});
