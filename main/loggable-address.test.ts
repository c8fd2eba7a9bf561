import { expect, test } from 'vitest';
import { loggableAddress, withLoggableAddresses } from './loggable-address';

test.each([
  ['https://user:secret@example.com:8443/path?token=1#part', 'https://example.com:8443/path'],
  ['harbenlow://playlist/dj/mix?code=1', 'harbenlow://playlist/dj/mix'],
  ['no address?token=1', 'no address'],
])('of %s the log holds %s', (address, expected) => {
  expect(loggableAddress(address)).toBe(expected);
});

test('a text keeps all but the secrets in its addresses', () => {
  const text = 'Failed to load "https://example.com/a?token=1" (why?)\n    at run (file:///app/entry.js:93:18)';
  expect(withLoggableAddresses(text)).toBe(text.replace('?token=1', ''));
});
