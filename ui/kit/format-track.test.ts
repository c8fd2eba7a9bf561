/*
 * Checks the track formatters against a table; the calls run while the table is built, so each
 * case only compares two finished strings.
 */
import { expect, it } from 'vitest';
import { formatDuration, formatFileSize, formatSampleRate, ratingStars } from './format-track';

it.each([
  [formatDuration(187.9), '3:07'],
  [formatDuration(undefined), '-'],
  [formatFileSize(1_572_864), '1.5 MB'],
  [formatFileSize(1024 ** 3), '1.0 GB'],
  [formatFileSize(0), '-'],
  [formatSampleRate(44_100), '44.1 kHz'],
  [formatSampleRate(800), '800 Hz'],
  [ratingStars(3), '★★★☆☆'],
])('writes %s as %s', (shown, expected) => expect(shown).toBe(expected));
