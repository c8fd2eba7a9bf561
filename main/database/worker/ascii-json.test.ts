import { expect, it } from 'vitest';
import { toAsciiJson } from './ascii-json';

it('keeps what a text says in letters that every browser reads fast', () => {
  const value = { plain: 'a "quote" \\ and\n', names: ['Café', 'Техно', '演歌', '🎧 €', '\u0080\u07ff\u0800\uffff'] };
  const ascii = Buffer.from(toAsciiJson(Buffer.from(JSON.stringify(value)))).toString('latin1');
  expect(ascii).toMatch(/^[ -~]*$/);
  expect(JSON.parse(ascii)).toEqual(value);
});
