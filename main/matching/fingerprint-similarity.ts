/*
 * Scores how alike two audio fingerprints are and words the result. Durations far apart settle it
 * at once. Otherwise both sides become arrays of 32-bit words, raw bytes where either was not
 * unpacked, and the share of equal bits at equal positions is lowered by the difference in length.
 */
import type { Fingerprint } from './fingerprint';

interface FingerprintSimilarity {
  /** Whole, from 0 to 100. */
  score: number;
  reason: string;
}

/** Words after which two clearly different recordings are given up. */
const EARLY_LOOK = 33;

const REASONS = [
  [85, 'Audio fingerprints match (same recording)'],
  [70, 'Audio fingerprints similar (likely same song)'],
  [50, 'Audio fingerprints partially match'],
] as const;

export function calculateFingerprintSimilarity(one: Fingerprint, other: Fingerprint): FingerprintSimilarity {
  if (differsByHalf(one.duration, other.duration))
    return { score: 0, reason: 'Duration too different for fingerprint comparison' };
  // What is packed says nothing beside what is not.
  if (one.words && other.words) return compareWords(one.words, other.words);
  // Without a whole word on both sides, the share of equal bits would be 0 / 0.
  if (Math.min(one.bytes.length, other.bytes.length) < 4) return { score: 0, reason: 'Fingerprint too short' };
  const lengths = [one.bytes.length, other.bytes.length] as const;
  // Taken from the bytes, as whole words drop up to three: 10 and 8 bytes both give two words, but
  // cover 0.8.
  return compareWords(wholeWords(one.bytes), wholeWords(other.bytes), Math.min(...lengths) / Math.max(...lengths));
}

/** A fingerprint that covers less of the song counts for less. */
function compareWords(
  one: Int32Array,
  other: Int32Array,
  coverage = Math.min(one.length, other.length) / Math.max(one.length, other.length),
): FingerprintSimilarity {
  const length = Math.min(one.length, other.length);
  let matching = 0;
  for (let index = 0; index < length; index += 1) {
    matching += 32 - popcount32((one[index] as number) ^ (other[index] as number));
    if (index + 1 === EARLY_LOOK && matching / (32 * EARLY_LOOK) < 0.3)
      return { score: 0, reason: 'Audio fingerprints different (early exit)' };
  }
  const similarity = (matching / (32 * length)) * 100 * coverage;
  // The first minimum reached wins, so REASONS must run from high to low.
  const reason = REASONS.find(([minimum]) => similarity >= minimum)?.[1] ?? 'Audio fingerprints different';
  return { score: Math.round(similarity), reason };
}

function wholeWords(bytes: Buffer): Int32Array {
  return Int32Array.from({ length: bytes.length >> 2 }, (_, index) => bytes.readInt32LE(index * 4));
}

function differsByHalf(one: number | undefined, other: number | undefined): boolean {
  // An unknown or zero duration rules nothing out. 100 against 200 seconds gives exactly 0.5 and
  // passes, 99 does not.
  return !!one && !!other && Math.abs(one - other) / Math.max(one, other) > 0.5;
}

function popcount32(word: number): number {
  let bits = word - ((word >>> 1) & 0x55555555);
  bits = (bits & 0x33333333) + ((bits >>> 2) & 0x33333333);
  bits = (bits + (bits >>> 4)) & 0x0f0f0f0f;
  bits += bits >>> 8;
  // The low byte now holds the sum, at most 32, which needs six bits. The mask drops leftovers
  // above it.
  return (bits + (bits >>> 16)) & 0x3f;
}
