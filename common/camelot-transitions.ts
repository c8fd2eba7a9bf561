import { parseCamelot } from './camelot';

/** What a change from one key to the next does, from one track of a set to the following. */
export type TransitionKind =
  | 'perfect_match'
  | 'energy_raise'
  | 'energy_drop'
  | 'mood_lift'
  | 'mood_drop'
  | 'energy_boost'
  | 'energy_cut'
  | 'diagonal'
  | 'out_of_key'
  /** One of the two keys is missing or is none. */
  | 'unknown';

export const IN_KEY_TRANSITION_KINDS: ReadonlySet<TransitionKind> = new Set([
  'perfect_match',
  'energy_raise',
  'energy_drop',
  'mood_lift',
  'mood_drop',
  'energy_boost',
  'energy_cut',
  'diagonal',
]);

/** Steps clockwise on the wheel. */
function forwardDistance(from: number, to: number): number {
  return (to - from + 12) % 12;
}

const SAME_LETTER: Partial<Record<number, TransitionKind>> = {
  0: 'perfect_match',
  1: 'energy_raise',
  5: 'energy_cut',
  7: 'energy_boost',
  11: 'energy_drop',
};

export function classifyCamelotTransition(
  fromKey: string | null | undefined,
  toKey: string | null | undefined,
): TransitionKind {
  const from = parseCamelot(fromKey);
  const to = parseCamelot(toKey);
  if (!from || !to) return 'unknown';
  const distance = forwardDistance(from.number, to.number);
  if (from.letter === to.letter) return SAME_LETTER[distance] ?? 'out_of_key';
  if (distance === 0) return from.letter === 'A' ? 'mood_lift' : 'mood_drop';
  return distance === 1 || distance === 11 ? 'diagonal' : 'out_of_key';
}
