import type { Database } from 'better-sqlite3';
import { withTypedLetters } from '../../../common/search-text';

const GREEK_OR_CYRILLIC = /[\u0370-\u052f\u1f00-\u1fff]/;
const ACCENTED = /([\p{Script=Greek}\p{Script=Cyrillic}])[\u0300-\u036f]+/gu;

/** Latin letters keep theirs, since the index itself makes no difference there. */
function withoutAccents(text: string): string {
  return GREEK_OR_CYRILLIC.test(text) ? text.normalize('NFD').replace(ACCENTED, '$1').normalize() : text;
}

/** The text as the index holds it and as a search asks for it: what people spell differently is gone from it. */
export function cleanFts(text: string | null | undefined): string {
  if (!text) return '';
  const withoutBrackets = text.toLowerCase().replace(/\(.*?\)|\[.*?\]/g, ' ');
  return withTypedLetters(withoutAccents(withoutBrackets))
    .replaceAll('&', ' and ')
    .replaceAll('@', ' at ')
    .replace(/[.,!?"*|={}\\/:;-]/g, ' ')
    .replace(/\s(?:ft|feat|featuring|vs|versus|x)\.?\s/g, ' ')
    .replace(/[^\p{L}\p{M}\p{N}\p{Co}]+/gu, ' ')
    .trim();
}

/** Makes the normaliser known to SQL, where the triggers of old databases call it. */
export function registerFtsSanitizer(connection: Database): void {
  connection.function('sanitize_fts', { deterministic: true }, (text: unknown) =>
    cleanFts(text === null ? null : String(text)),
  );
}

const SPOKEN_FORMS = [
  ['wanna', 'want'],
  ['gonna', 'go'],
  ['gotta', 'got'],
  ['tryna', 'try'],
] as const;
const OTHER_FORM = new Map<string, string>(SPOKEN_FORMS.flatMap(([a, b]) => [[a, b] as const, [b, a] as const]));
/** Words that the index's query language would take for operators. */
const OPERATORS = new Set(['and', 'or', 'not', 'near']);

/** A single one says too little to search for. In other scripts it can be a whole word, such as a Korean surname. */
const LATIN_LETTER = /^[\p{Script=Latin}\p{N}]$/u;

/** A search text as a query of the index: every word must begin a word of the track. Empty when no word is left. */
export function buildFtsQueryString(text: string | null | undefined): string {
  return cleanFts(text)
    .split(' ')
    .filter((word) => word && !LATIN_LETTER.test(word) && !OPERATORS.has(word))
    .map((word) => {
      const other = OTHER_FORM.get(word);
      return other ? `(${word}* OR ${other}*)` : `${word}*`;
    })
    .join(' AND ');
}

const INITIALS = /^\s*\p{Lu}{2,6}\s*$/u;

/** The words of a name. Initials are found with and without dots: "R.E.M." has no word, and "YMCA" is none of "Y.M.C.A.". */
export function buildFtsQueryOfName(name: string): string {
  const words = buildFtsQueryString(name);
  const whole = cleanFts(name);
  if (INITIALS.test(name) && words) return `${words} OR "${[...whole].join(' ')}"`;
  return words || (whole && `"${whole}" OR "${whole.replaceAll(' ', '')}"`);
}
