import { expect, test } from 'vitest';
import { loggableAddress } from './loggable-address';

test.each([
  ['https://user:secret@example.com:8443/path?token=1#part', 'https://example.com:8443/path'],
  ['harbenlow://playlist/dj/mix?code=1', 'harbenlow://playlist/dj/mix'],
  ['no address?token=1', 'no address'],
])('of %s the log holds %s', (address, expected) => {
  expect(loggableAddress(address)).toBe(expected);
});
