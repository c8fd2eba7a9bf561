/*
 * Checks that filledFields leaves out the name, a blank note and null fields.
 */
import { expect, test } from 'vitest';
import { filledFields } from './venue-dialog';

test('a venue that is there already keeps what was left open', () => {
  const form = { name: 'Kesselhaus', city: 'Berlin', notes: ' ', color: null, timezone: null };
  expect(filledFields(form)).toEqual({ city: 'Berlin' });
});
