import { isUtf8 } from 'node:buffer';

/** A lone surrogate stands for a byte that belongs to no character. No text in UTF-8 has one. */
const FIRST_STRAY = 0xdc00;
const STRAYS = /([\udc80-\udcff]+)/u;

/**
 * The text of one of VirtualDJ's files, or of a piece of one. Programs cut texts in the middle of a character, or copy
 * tags in another encoding: such bytes have to come through an edit as they are, so each keeps a place in the text.
 */
export function decodeBytes(bytes: Buffer): string {
  if (isUtf8(bytes)) return bytes.toString();
  const characters: string[] = [];
  for (let start = 0; start < bytes.length; ) {
    const first = bytes.readUInt8(start);
    const character = bytes.subarray(start, start + (first < 0x80 ? 1 : first < 0xe0 ? 2 : first < 0xf0 ? 3 : 4));
    const isWhole = isUtf8(character);
    characters.push(isWhole ? character.toString() : String.fromCharCode(FIRST_STRAY + first));
    start += isWhole ? character.length : 1;
  }
  return characters.join('');
}

export function encodeText(text: string): Buffer {
  const parts = text.split(STRAYS);
  if (parts.length === 1) return Buffer.from(text);
  const isStray = (index: number) => index % 2 === 1;
  return Buffer.concat(
    parts.map((part, index) =>
      isStray(index) ? Buffer.from(Array.from(part, (stray) => stray.charCodeAt(0) - FIRST_STRAY)) : Buffer.from(part),
    ),
  );
}
