/*
 * Feeds the pipe chunks that break inside messages and checks which messages come out.
 */
import { PassThrough } from 'node:stream';
import { expect, it } from 'vitest';
import { BrowserPipe } from './browser-pipe';

it('puts messages together, and passes over one that no text could hold', async () => {
  const fromBrowser = new PassThrough();
  const messages: string[] = [];
  const pipe = new BrowserPipe(new PassThrough(), fromBrowser);
  pipe.onmessage = (message) => messages.push(message);
  // Sixty of these make 600 million bytes, past the pipe's limit of 100 million, so that message
  // is dropped whole.
  const part = Buffer.alloc(10_000_000, 'x');
  for (const data of ['{"id"', ':1}\0{"id":2}\0{', ...Array.from({ length: 60 }, () => part), '}\0{"id":3', '}\0'])
    fromBrowser.write(data);
  await expect.poll(() => messages).toEqual(['{"id":1}', '{"id":2}', '{"id":3}']);
});
