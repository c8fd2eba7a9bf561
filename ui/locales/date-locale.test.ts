/*
 * Checks that dateLocale keeps the system's date order while the window and the system are both
 * French or both not, and falls back to fr or en-GB when they differ. Each row passes the system
 * locale as an argument and fakes the window language through a stubbed document, then compares a
 * formatted date. The stub is taken away after each test.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { dateLocale } from './date-locale';

// Without this the faked document would outlive its test and decide the window language of the
// next one. The void drops the value that the call returns.
afterEach(() => void vi.unstubAllGlobals());

// The first three rows keep the system locale, as neither side is French. In the last two just one
// side is French: "en-US" with "fr" gives fr, and "fr-FR" with "en" gives en-GB, which both write
// the day first.
test.each([
  ['de-DE', 'en', '3.5.2024'],
  ['pt-BR', 'en', '03/05/2024'],
  ['en-US', 'en', '5/3/2024'],
  ['en-US', 'fr', '03/05/2024'],
  ['fr-FR', 'en', '03/05/2024'],
])('on a system in %s, a window in "%s" writes the third of May as %s', (system, language, written) => {
  // Must come before dateLocale is called, which reads the language anew at each call. Importing
  // the module earlier does no harm, since only the system locale is taken at import, and the test
  // passes its own.
  vi.stubGlobal('document', { documentElement: { lang: language } });
  // Months count from 0, so 4 is May. Day 3 and month 5 differ, so a swapped order shows. The date
  // is made and written in local time, so the time zone of the machine cannot move it to another
  // day.
  expect(new Date(2024, 4, 3).toLocaleDateString(dateLocale(system))).toBe(written);
});
