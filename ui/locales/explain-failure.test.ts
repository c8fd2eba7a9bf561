/*
 * Checks that a failure is worded in the language of the window after it has crossed a process
 * boundary. The tests build a Refusal or an Error, turn it into plain data with failureOf, send it
 * through JSON and rebuild it with errorOf, because stringifying an Error directly would lose its
 * message. The result goes to explainFailure together with a lookup for one language. The expected
 * wordings are those of the real locale messages, so changing a text that is quoted here means
 * changing the test as well.
 */
import { createIntl } from 'react-intl';
import { expect, test } from 'vitest';
import { errorOf, type Failure, failureOf } from '../../common/failures';
import { Refusal } from '../../common/refusal';
import { explainFailure } from './explain-failure';
import { loadLocaleMessages, type MessageKey } from './locale';

/**
 * Builds the lookup that explainFailure expects as its second argument: a function from a message
 * key and values to finished text, bound to one locale.
 */
async function textsOf(locale: string) {
  // formatMessage can be taken off the intl object because react-intl binds it to its
  // configuration when the object is created.
  const { formatMessage } = createIntl({ locale, messages: await loadLocaleMessages(locale) });
  return (id: MessageKey, values?: Record<string, string | number>) => formatMessage({ id }, values);
}
/**
 * Awaited at module level, so both languages are loaded once, before the tests below are
 * registered. If loading fails, the whole module fails and not one test.
 */
const french = await textsOf('fr');
const english = await textsOf('en');

/** As the window gets it from the main process. */
const cross = (failure: unknown) => errorOf(JSON.parse(JSON.stringify(failureOf(failure))) as Failure);
/**
 * Assigning the code makes it an own property of the error, as Node does for its system errors.
 * The message repeats the code, which lets a test tell the system's own words from a translated
 * reason.
 */
const systemError = (code: string) => Object.assign(new Error(`${code}: as the system says it`), { code });

// Follows reasons nested three deep. The outer refusal holds a refusal, which holds a system
// error, and explainValue calls explainFailure again for each value that is an object. The
// innermost text is therefore finished first and then set into the one around it.
test('a refusal is told in the language of the window, with the failures that it names', () => {
  // The blank in the path shows that a value is inserted as it stands, while the French text
  // around it gets no-break blanks.
  const path = '/Volumes/damaged goods';
  const reason = new Refusal('not-made', { path, reason: systemError('ENOSPC') });
  const refusal = new Refusal('about', { name: 'House', reason });
  // The message of the refusal itself keeps the words of the system, ENOSPC included. It is
  // asserted before the translations to show that they replace just that last part.
  expect(refusal.message).toBe(`House: ${path} could not be made: ENOSPC: as the system says it`);
  expect(explainFailure(cross(refusal), english)).toBe(`House: ${path} could not be made: The drive is full.`);
  expect(explainFailure(cross(refusal), french)).toBe(
    `House\u00a0: ${path} n’a pas pu être créé\u00a0: Le disque est plein.`,
  );
});

// The English texts are compared with Refusal.message, so the two sources of English wording
// cannot drift apart for these reasons without failing here.
test('an English window has the words of the log', () => {
  // The reasons are mapped by failureOf to make a list of plain failures, which takes the array
  // branch of explainValue and is joined with "; ". The value {b} looks like a placeholder on
  // purpose: values are inserted after the message has been parsed, so the braces must come out
  // unchanged.
  const several = new Refusal('several', {
    reasons: [new Refusal('no-dj-app', { program: 'x' }), new Refusal('track-list', { path: '/a', reason: '{b}' })].map(
      failureOf,
    ),
  });
  // Apostrophes can quote text in ICU messages. The pair around x and the one before the s must
  // both survive formatting for the next comparison to hold.
  expect(several.message).toBe("DJ app 'x' not found; Serato's track list on /a could not be updated: {b}");
  expect(explainFailure(cross(several), english)).toBe(several.message);
});

// Pairs system and SQLite codes with the reason they are told by; different codes may share one,
// as EPERM and SQLITE_BUSY_SNAPSHOT do. The expected side is looked up by key, so the French
// wording can change without touching this table. The "as const" keeps the keys as literal types,
// which french() needs, since a plain string is not a MessageKey.
test.each([
  [systemError('EPERM'), 'reason.locked'],
  [systemError('SQLITE_BUSY_SNAPSHOT'), 'reason.locked'],
  [systemError('SQLITE_FULL'), 'reason.disk-full'],
  [systemError('EIO'), 'reason.system-failure'],
] as const)('%s is told as %s', (error, key) => expect(explainFailure(cross(error), french)).toBe(french(key)));

// Covers the early return of explainFailure: without a reason the error text comes back untouched,
// even though the window is French.
test('what has no reason stays in its own words', () => {
  expect(explainFailure(cross(new Error('What nobody has translated')), french)).toBe('What nobody has translated');
});
