/** An acoustic fingerprint, made ready for many comparisons. */
export interface Fingerprint {
  bytes: Buffer;
  /** What the bytes say about the sound, 32 features at a time. None for a text in another form. */
  words: Int32Array | undefined;
  /** Seconds. */
  duration: number | undefined;
}

/** Reads a fingerprint as the fingerprinting program prints it. */
export function readFingerprint(text: string, duration?: number): Fingerprint {
  const bytes = Buffer.from(text, 'base64');
  return { bytes, words: unpack(bytes), duration };
}

const HEADER_BYTES = 4;
/** Ends a word. */
const END = 0;
/** The rest of the distance stands among the additions. */
const LARGEST = 7;

/**
 * The text is packed: neighbouring words differ in few bits, so each is kept as the distances between the bits in which
 * it differs from the one before. Distances take three bits, and five more in a second run where these do not suffice.
 */
function unpack(bytes: Buffer): Int32Array | undefined {
  if (bytes.length <= HEADER_BYTES) return undefined;
  // Behind a byte for the algorithm.
  const words = new Int32Array(Math.min(bytes.readUIntBE(1, 3), bytes.length * 8));
  const distances = readDistances(bytes, words.length);
  if (!distances) return undefined;
  // At the next whole byte.
  let addition = (HEADER_BYTES + Math.ceil((distances.length * 3) / 8)) * 8;
  let index = 0;
  let word = 0;
  let bit = 0;
  for (let at = 0; at < distances.length; at += 1) {
    const distance = distances[at] as number;
    if (distance === END) {
      words[index++] = word;
      bit = 0;
      continue;
    }
    bit += distance;
    if (distance === LARGEST) {
      bit += readAddition(bytes, addition);
      addition += 5;
    }
    word ^= 1 << (bit - 1);
  }
  return Math.ceil(addition / 8) === bytes.length ? words : undefined;
}

/** Up to the end of the last word. Nothing when the text ends before. */
function readDistances(bytes: Buffer, words: number): Uint8Array | undefined {
  const distances = new Uint8Array(Math.ceil((bytes.length - HEADER_BYTES) / 3) * 8);
  let count = 0;
  let ended = 0;
  for (let at = HEADER_BYTES; at < bytes.length; at += 3) {
    // Eight of them fill three bytes, the low bits first.
    let group = byteAt(bytes, at) | (byteAt(bytes, at + 1) << 8) | (byteAt(bytes, at + 2) << 16);
    for (let next = 0; next < 8; next += 1) {
      const distance = group & 7;
      distances[count++] = distance;
      group >>= 3;
      if (distance === END && ++ended === words) return distances.subarray(0, count);
    }
  }
  return undefined;
}

function readAddition(bytes: Buffer, at: number): number {
  const first = at >> 3;
  return ((byteAt(bytes, first) | (byteAt(bytes, first + 1) << 8)) >> (at & 7)) & 31;
}

const byteAt = (bytes: Buffer, at: number) => bytes[at] ?? 0;
