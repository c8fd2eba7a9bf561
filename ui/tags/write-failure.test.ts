/*
 * Checks which message key each kind of write error leads to, or that the text stays as it is.
 */
import { expect, test } from 'vitest';
import { explainWriteFailure } from './write-failure';

// The stubbed text function returns its key. EIO has a code without an entry of its own, so it
// gets the general system failure.
test.each([
  ["EPERM: operation not permitted, rename '/m/a.mp3.tmp' -> '/m/a.mp3'", 'tag-queue.locked'],
  ['ENOSPC: no space left on device, write', 'tag-queue.disk-full'],
  ['EIO: i/o error, read', 'tag-queue.system-failure'],
  ['File not found', 'file-missing'],
  ['There is no sound in it', 'tag-queue.damaged'],
  ['Unsupported file format: .xyz', 'Unsupported file format: .xyz'],
])('%s is told as %s', (message, told) => expect(explainWriteFailure(message, (key) => key)).toBe(told));
