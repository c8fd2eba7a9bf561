/*
 * Turns the description of a text tool into a function from text to text. Callers get it from
 * `toolFor` once and run it over many texts, comparing the result with the input to see a change.
 * A tool therefore has to return a text it does not concern exactly as it was.
 */
import type { TextToolOperation } from '../../../common/tags';
import { convertToAscii } from './convert-to-ascii';
import { cleanEmptyBrackets } from './empty-brackets';
import { stripUrls } from './strip-urls';
import { toTitleCase } from './title-case';

const WORD = '[\\p{L}\\p{M}\\p{N}_]';
/**
 * Stands in for \b, which knows only ASCII letters and would see a word start after the É of
 * "École".
 */
const WORD_BOUNDARY = `(?:(?<=${WORD})(?!${WORD})|(?<!${WORD})(?=${WORD}))`;

function findReplace(
  text: string,
  { find, replace, caseSensitive, wholeWord, removeEmptyBrackets }: Omit<FindReplace, 'type'>,
): string {
  // An empty pattern matches between all letters: "Song" with "x" would become "xSxoxnxgx".
  if (!find) return text;
  // Escapes just the signs that the u flag allows; a backslash before a hyphen would make the
  // pattern invalid.
  const literal = find.replace(/[\\^$.*+?()[\]{}|/]/g, '\\$&');
  const pattern = wholeWord ? `${WORD_BOUNDARY}${literal}${WORD_BOUNDARY}` : literal;
  // A function, since a text would have codes in it.
  const replaced = text.replace(new RegExp(pattern, caseSensitive ? 'gu' : 'giu'), () => replace);
  return removeEmptyBrackets ? cleanEmptyBrackets(replaced) : replaced;
}

type FindReplace = Extract<TextToolOperation, { type: 'find-replace' }>;

export function changeCase(text: string, mode: 'uppercase' | 'lowercase' | 'titlecase'): string {
  if (mode === 'titlecase') return toTitleCase(text);
  return mode === 'uppercase' ? text.toUpperCase() : text.toLowerCase();
}

/** What a text tool makes of a text. Made once for many texts. */
export function toolFor(operation: TextToolOperation): (text: string) => string {
  switch (operation.type) {
    case 'find-replace':
      return (text) => {
        // Trimmed only after a replacement, or "Another song " would count as changed for its
        // blank alone.
        const replaced = findReplace(text, operation);
        // The blank before "(Radio Edit)" goes with it.
        return replaced === text ? text : replaced.trim();
      };
    case 'change-case':
      return (text) => changeCase(text, operation.mode);
    case 'convert-ascii': {
      const excluded = new Set(operation.excludeChars);
      return (text) => convertToAscii(text, excluded);
    }
    case 'strip-urls':
      return (text) => stripUrls(text, operation.mode, operation.stripEmails);
  }
}
