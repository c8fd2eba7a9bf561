import { distance } from 'fastest-levenshtein';

const BRACKETS = /[()[\]<>{}]/;
const BRACKETED = /\s*(?:\([^()]*\)|\[[^[\]]*\]|<[^<>]*>|\{[^{}]*\})\s*/g;

/**
 * How alike two names are, from 0 to 1. What the second one adds in brackets counts only when the first has brackets
 * too: a service writes "Ada (2)" for one of several artists of that name.
 */
export function titleSimilarity(one: string, other: string): number {
  if (!one || !other) return one === other ? 1 : 0;
  const first = one.toLowerCase().trim();
  const second = BRACKETS.test(first) ? other.toLowerCase().trim() : withoutBrackets(other.toLowerCase());
  const length = Math.max(first.length, second.length);
  return length === 0 ? 1 : 1 - distance(first, second) / length;
}

function withoutBrackets(text: string): string {
  return text.replace(BRACKETED, ' ').replace(/\s+/g, ' ').trim();
}
