/*
 * Checks that typed codes are trimmed and upper-cased, and that wrong lengths or excluded signs
 * give undefined.
 */
import { expect, test } from 'vitest';
import { readConnectCode } from './connect-code';

test.each([
  [' harb-7k2m9q ', 'HARB-7K2M9Q'],
  ['7K2M9Q', '7K2M9Q'],
  ['HARB-7K2M9', undefined],
  ['HARB-7K2M9QQ', undefined],
  ['HARB-7K2M1Q', undefined],
  ['HARB-7K2MOQ', undefined],
])('%j is sent as %j', (typed, code) => expect(readConnectCode(typed)).toBe(code));
