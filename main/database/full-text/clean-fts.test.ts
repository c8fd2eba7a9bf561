/*
 * Puts each text through both `cleanFts` and `buildFtsQueryString`, since a search finds a track
 * only when its words are cleaned the way the index's were.
 */
import { expect, test } from 'vitest';
import { buildFtsQueryString, cleanFts } from './clean-fts';

// `song ft x mix` keeps its x because the match for ft uses up the space before it; the query then
// drops x as a single Latin letter. In `a (b (c) d) e` the match ends at the first closing
// bracket, so d stays.
test.each([
  [undefined, '', ''],
  ["Don't Stop (Remix)", 'dont stop', 'dont* AND stop*'],
  ['Rock/Pop & Friends', 'rock pop and friends', 'rock* AND pop* AND friends*'],
  ['I Wanna Dance', 'i wanna dance', '(wanna* OR want*) AND dance*'],
  ['I Got You', 'i got you', '(got* OR gotta*) AND you*'],
  ['a & b', 'a and b', ''],
  ['Artist feat. Other', 'artist other', 'artist* AND other*'],
  ['Song ft Someone x Another', 'song someone another', 'song* AND someone* AND another*'],
  ['song ft x mix', 'song x mix', 'song* AND mix*'],
  ['Intro ft', 'intro ft', 'intro* AND ft*'],
  ['Café de Nuit vs. Me @ Home', 'café de nuit me at home', 'café* AND de* AND nuit* AND me* AND at* AND home*'],
  ['KØLSCH – Don`t', 'kolsch dont', 'kolsch* AND dont*'],
  ['Été – Soleil [Extended Mix]', 'été soleil', 'été* AND soleil*'],
  ['Ёлка Йога', 'елка иога', 'елка* AND иога*'],
  ['Ήλιος μου', 'ηλιος μου', 'ηλιος* AND μου*'],
  ['a (b (c) d) e', 'a d e', ''],
  ['(only brackets)', '', ''],
  ['Track.mp3', 'track mp3', 'track* AND mp3*'],
])('brings %j into the form of the index and of its queries', (text, clean, query) => {
  expect(cleanFts(text)).toBe(clean);
  expect(buildFtsQueryString(text)).toBe(query);
});
