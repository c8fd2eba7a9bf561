/*
 * Tries `isWantedVersion` both ways: titles that name a version, and titles that leave it open.
 */
import { expect, it } from 'vitest';
import { isWantedVersion } from './song-version';

// In the first row "remix" is a usual word, so only "tideline" has to be found. "Extended Mix"
// leaves no name at all, so plain "Rain" will do. "Live and Learn" passes because its "live" is in
// the wanted title too.
it.each([
  ['Rain (Tideline Remix)', 'Rain (Tideline Rmx) Clean', true],
  ['Rain (Tideline Remix)', 'Rain', false],
  ['Rain - Live at the Pier', 'Rain Clean', false],
  ['Rain (Acoustic)', 'Rain Acoustic', true],
  ['Rain (Extended Mix)', 'Rain', true],
  ['Rain - Remastered 2011', 'Rain', true],
  ['Rain (feat. Otis)', 'Rain', true],
  ['Rain', 'Rain Intro - Dirty', true],
  ['Rain', 'Rain (Tideline Remix)', false],
  ['Rain', 'Rain Instrumental', false],
  ['Live and Learn', 'Live and Learn', true],
  ['Дождь (Ночной ремикс)', 'Дождь', false],
])('"%s" is "%s": %s', (wanted, found, isWanted) => {
  expect(isWantedVersion(wanted, found)).toBe(isWanted);
});
