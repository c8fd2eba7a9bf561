const DIGITS = Buffer.from('0123456789abcdef');
const BACKSLASH = 0x5c;
const SMALL_U = 0x75;

/**
 * The same JSON with every letter beyond ASCII written by its number. A browser reads such a text several times as fast:
 * one name in another script, among thousands, is enough to make it take the slow way for all. The answer has memory of
 * its own, which can go to another thread without being copied.
 */
export function toAsciiJson(json: Uint8Array): Uint8Array<ArrayBuffer> {
  let others = 0;
  for (const byte of json) if (byte >= 0x80) others += 1;
  if (others === 0) return new Uint8Array(json);
  // Two bytes of a letter become six, and so do three.
  const ascii = new Uint8Array(json.length + 2 * others);
  let end = 0;
  const writeUnit = (unit: number) => {
    ascii[end] = BACKSLASH;
    ascii[end + 1] = SMALL_U;
    for (let digit = 0; digit < 4; digit += 1)
      ascii[end + 2 + digit] = DIGITS[(unit >> (12 - 4 * digit)) & 15] as number;
    end += 6;
  };
  for (let at = 0; at < json.length; ) {
    const byte = json[at] as number;
    if (byte < 0x80) {
      ascii[end++] = byte;
      at += 1;
      continue;
    }
    const length = byte < 0xe0 ? 2 : byte < 0xf0 ? 3 : 4;
    let letter = byte & (0x7f >> length);
    for (let next = 1; next < length; next += 1) letter = (letter << 6) | ((json[at + next] as number) & 0x3f);
    at += length;
    if (letter < 0x10000) writeUnit(letter);
    else {
      writeUnit(0xd800 | ((letter - 0x10000) >> 10));
      writeUnit(0xdc00 | (letter & 0x3ff));
    }
  }
  return ascii.subarray(0, end);
}
