/** Writes the features of a song as the fingerprinting program prints them. */
export function packFingerprint(words: Int32Array): string {
  const distances: number[] = [];
  const additions: number[] = [];
  let last = 0;
  for (const word of words) {
    // Only the bits that differ from the word before are written; the first word is compared with
    // 0.
    const changed = word ^ last;
    last = word;
    let previous = -1;
    for (let bit = 0; bit < 32; bit += 1) {
      if (((changed >>> bit) & 1) === 0) continue;
      // Counted from the last changed bit, starting at -1: bits 0 and 9 give 1 and 9, and the 9 is
      // written as 7 with an addition of 2.
      const distance = bit - previous;
      previous = bit;
      distances.push(Math.min(distance, 7));
      if (distance >= 7) additions.push(distance - 7);
    }
    // Ends the word. A real distance is at least 1, so 0 is free for this.
    distances.push(0);
  }
  const count = words.length;
  const header = [1, count >> 16, (count >> 8) & 255, count & 255];
  return Buffer.from([...header, ...packBits(distances, 3), ...packBits(additions, 5)]).toString('base64url');
}

/** The low bits first. */
function packBits(values: number[], width: number): Uint8Array {
  const bytes = new Uint8Array(Math.ceil((values.length * width) / 8));
  let at = 0;
  for (const value of values) {
    // A value may cross into the next byte: 5 at bit 6 becomes 320, which leaves 64 here and 1
    // there.
    const shifted = value << (at & 7);
    bytes[at >> 3] = (bytes[at >> 3] ?? 0) | (shifted & 255);
    if (shifted > 255) bytes[(at >> 3) + 1] = shifted >> 8;
    at += width;
  }
  return bytes;
}
