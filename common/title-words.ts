const ABBREVIATIONS = new Map([
  ['ft', 'featuring'],
  ['feat', 'featuring'],
  ['rmx', 'remix'],
  ['vs', 'versus'],
]);
const STYLED_LETTERS = [
  ['!', 'i'],
  ['$', 's'],
  ['@', 'a'],
].map(([sign, letter = '']) => ({
  pattern: new RegExp(`(?<=[\\p{L}\\p{N}])[${sign}](?=[\\p{L}\\p{N}])`, 'gu'),
  letter,
}));
const MARKS = /[\u0300-\u036f]/g;

/** "L!ght" is "Light", and "Ca$h" is "Cash". */
function destylize(text: string): string {
  return STYLED_LETTERS.reduce((styled, { pattern, letter }) => styled.replace(pattern, letter), text);
}

/** Without styled letters, accents and capitals. */
export function toPlainLetters(text: string): string {
  return destylize(text).normalize('NFD').replace(MARKS, '').toLowerCase();
}

/** The words of a text in the letters a to z and digits; in `allLetters`, those of every other script too. */
export function normalizeAlnum(text: string, allLetters = false): string {
  const spelled = toPlainLetters(text ?? '')
    .replace(/\b([a-z])\.(?=[a-z]\.)/g, '$1')
    .replaceAll('&', ' and ')
    .normalize('NFC')
    .replace(allLetters ? /[^\p{L}\p{M}\p{N}\s]/gu : /[^a-z0-9\s]/g, ' ');
  return wordsOf(spelled)
    .map((word) => ABBREVIATIONS.get(word) ?? word)
    .join(' ');
}

export const wordsOf = (text: string) => text.split(/\s+/).filter(Boolean);
