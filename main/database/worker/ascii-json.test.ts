/*
 * Checks that the writer's output is pure printable ASCII and still parses to the same records.
 */
import { expect, it } from 'vitest';
import { AsciiJsonWriter } from './ascii-json';

it('keeps what texts say in letters that every browser reads fast, however long the list before was', () => {
  const json = new AsciiJsonWriter();
  const names = ['Café', 'Техно', '演歌', '🎧 €', '\u0080\u07ff\u0800\uffff'];
  const long = Array.from({ length: 12_000 }, (_, id) => ({ id, plain: 'a "quote" \\ and\n', name: names[id % 5] }));
  // One writer serves all four lists, so leftovers of the long one would show in the shorter ones
  // after it.
  for (const list of [[], long, long.slice(0, 7), []]) {
    const ascii = Buffer.from(json.writeList(list.map((record) => JSON.stringify(record)))).toString('latin1');
    expect(/^[ -~]*$/.test(ascii)).toBe(true);
    expect(JSON.parse(ascii)).toEqual(list);
  }
});
