/** An acoustic fingerprint as the fingerprinting program prints it, and the seconds that it covers. */
export interface Fingerprint {
  text: string;
  duration?: number;
}

export interface FingerprintSimilarity {
  /** Whole, from 0 to 100. */
  score: number;
  reason: string;
}

/** Bytes after which two clearly different recordings are given up. */
const EARLY_LOOK = 132;

const REASONS = [
  [85, 'Audio fingerprints match (same recording)'],
  [70, 'Audio fingerprints similar (likely same song)'],
  [50, 'Audio fingerprints partially match'],
] as const;

export function calculateFingerprintSimilarity(one: Fingerprint, other: Fingerprint): FingerprintSimilarity {
  if (differsByHalf(one.duration, other.duration))
    return { score: 0, reason: 'Duration too different for fingerprint comparison' };
  const first = Buffer.from(one.text, 'base64');
  const second = Buffer.from(other.text, 'base64');
  const shorter = Math.min(first.length, second.length);
  if (shorter < 4) return { score: 0, reason: 'Fingerprint too short' };

  let matching = 0;
  let compared = 0;
  for (let offset = 0; offset + 4 <= shorter; offset += 4) {
    matching += 32 - popcount32(first.readInt32LE(offset) ^ second.readInt32LE(offset));
    compared += 32;
    if (offset + 4 === EARLY_LOOK && matching / compared < 0.3)
      return { score: 0, reason: 'Audio fingerprints different (early exit)' };
  }
  const similarity = (matching / compared) * 100 * (shorter / Math.max(first.length, second.length));
  const reason = REASONS.find(([minimum]) => similarity >= minimum)?.[1] ?? 'Audio fingerprints different';
  return { score: Math.round(similarity), reason };
}

function differsByHalf(one: number | undefined, other: number | undefined): boolean {
  return !!one && !!other && Math.abs(one - other) / Math.max(one, other) > 0.5;
}

function popcount32(word: number): number {
  let bits = word - ((word >>> 1) & 0x55555555);
  bits = (bits & 0x33333333) + ((bits >>> 2) & 0x33333333);
  bits = (bits + (bits >>> 4)) & 0x0f0f0f0f;
  bits += bits >>> 8;
  return (bits + (bits >>> 16)) & 0x3f;
}
