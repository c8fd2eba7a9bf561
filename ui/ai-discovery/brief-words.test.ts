/*
 * Checks the words for a brief in pairs: each row gives the headline and the title expected for
 * the same brief, with "New music" as the fallback, so the rows show where the two differ.
 */
import { expect, test } from 'vitest';
import { briefDisplayName, briefHeadline } from './brief-words';
import type { PlaylistBrief } from './discovery-records';

test.each<[PlaylistBrief | null, headline: string, title: string]>([
  [null, '', 'New music'],
  [{ occasion: ' Unknown ', genre_blend: ['pop'] }, '', 'pop'],
  [{ occasion: 'tbd' }, '', 'New music'],
  [
    { occasion: 'wedding_reception', genre_blend: ['pop', '', 'country', 'rock', 'soul'] },
    'Wedding reception · pop + country + rock',
    'Wedding reception · pop + country',
  ],
  [{ occasion: 'Club-Peak', mood_modifier: 'dark' }, 'Club peak · dark', 'Club Peak'],
  [{ occasion: '--' }, 'New music', 'New music'],
  [{ era_band: [1990, 1999] }, '', '1990s'],
  [{ genre_blend: ['funk'], era_band: [1995, 2005] }, '', 'funk · 1995–2005'],
  [{ era_band: [2000, 2000] }, '', '2000'],
  [{ era_band: [0, 2000] }, '', 'New music'],
])('%o', (brief, headline, title) => {
  // The name is null because a given name would be returned at once and hide the brief.
  expect([briefHeadline(brief, 'New music'), briefDisplayName(null, brief, 'New music')]).toEqual([headline, title]);
});

test('a long headline is cut', () => {
  // Leaves 117 characters and three dots, 120 in all.
  const headline = briefHeadline({ occasion: 'a'.repeat(200) }, '');
  expect([headline.length, headline.slice(-4)]).toEqual([120, 'a...']);
});
