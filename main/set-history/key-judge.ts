import { classifyCamelotTransition, IN_KEY_TRANSITION_KINDS } from '../../common/camelot-transitions';

/**
 * The SQL function `is_in_key(from, to)`: 1, 0, or null when one of the keys is not known. A library has few keys and
 * very many changes between them, so it remembers its judgements.
 */
export function keyJudge(): (fromKey: unknown, toKey: unknown) => number | null {
  const judgements = new Map<unknown, Map<unknown, number | null>>();
  return (fromKey, toKey) => {
    const fromHere = judgements.get(fromKey) ?? new Map<unknown, number | null>();
    judgements.set(fromKey, fromHere);
    const known = fromHere.get(toKey);
    if (known !== undefined) return known;
    const kind = classifyCamelotTransition(asText(fromKey), asText(toKey));
    const judgement = kind === 'unknown' ? null : Number(IN_KEY_TRANSITION_KINDS.has(kind));
    fromHere.set(toKey, judgement);
    return judgement;
  };
}

function asText(key: unknown): string | null {
  return key === null ? null : String(key);
}
