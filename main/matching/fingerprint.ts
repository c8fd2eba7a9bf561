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

/** Ends a word. */
const END = 0;
/** The rest of the value stands among the additions. */
const LARGEST = 7;
const HEADER_BYTES = 4;

/**
 * The text is packed: neighbouring words differ in few bits, so each is kept as the distances between the bits in which
 * it differs from the one before. Distances take three bits, and five more in a second run where these do not suffice.
 */
function unpack(bytes: Buffer): Int32Array | undefined {
  if (bytes.length <= HEADER_BYTES) return undefined;
  // Behind a byte for the algorithm.
  const count = bytes.readUIntBE(1, 3);
  const additions = findAdditions(bytes, count);
  if (!additions) return undefined;
  const words = new Int32Array(count);
  let at = HEADER_BYTES * 8;
  let addition = additions;
  let word = 0;
  for (let index = 0; index < count; index += 1) {
    let bit = 0;
    for (;;) {
      let distance = readBits(bytes, at, 3);
      at += 3;
      if (distance === END) break;
      if (distance === LARGEST) {
        distance += readBits(bytes, addition, 5);
        addition += 5;
      }
      bit += distance;
      word ^= 1 << (bit - 1);
    }
    words[index] = word;
  }
  return Math.ceil(addition / 8) === bytes.length ? words : undefined;
}

/** The second run begins at the next whole byte. Nothing when the first one is cut off. */
function findAdditions(bytes: Buffer, count: number): number | undefined {
  const end = bytes.length * 8;
  let at = HEADER_BYTES * 8;
  for (let ended = 0; ended < count; at += 3) {
    if (at + 3 > end) return undefined;
    if (readBits(bytes, at, 3) === END) ended += 1;
  }
  return count > 0 ? Math.ceil(at / 8) * 8 : undefined;
}

/** A few bits, the low ones first. */
function readBits(bytes: Buffer, at: number, width: number): number {
  const byte = at >> 3;
  const pair = (bytes[byte] ?? 0) | ((bytes[byte + 1] ?? 0) << 8);
  return (pair >> (at & 7)) & ((1 << width) - 1);
}
