export interface BpmSimilarity {
  /** From 0 to 1. */
  score: number;
  relationship: 'exact' | 'half-time' | 'double-time' | 'pitch-shifted' | 'different';
}

export function calculateBPMSimilarity(one: number | undefined, other: number | undefined): BpmSimilarity {
  if (!one || !other) return { score: 0.5, relationship: 'different' };
  const difference = Math.abs(one - other);
  const near = (first: number, second: number) => Math.abs(first - second) <= 3;
  if (difference <= 2) return { score: 1, relationship: 'exact' };
  if (near(one, 2 * other)) return { score: 0.85, relationship: 'half-time' };
  if (near(2 * one, other)) return { score: 0.85, relationship: 'double-time' };
  if (near(0.75 * one, other) || near(1.33 * one, other)) return { score: 0.75, relationship: 'pitch-shifted' };
  return { score: scoreOfDifference(difference), relationship: 'different' };
}

function scoreOfDifference(difference: number): number {
  if (difference <= 5) return 1 - 0.03 * difference;
  if (difference <= 10) return 0.85 - 0.05 * (difference - 5);
  if (difference <= 20) return 0.6 - 0.03 * (difference - 10);
  return Math.max(0, 0.3 - 0.015 * (difference - 20));
}
