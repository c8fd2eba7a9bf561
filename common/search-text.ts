/** Keyboards, telephones and tag editors each write their own. */
const APOSTROPHES = /['‘’‛ʼʹ′`´＇]/g;

/** Letters that are no other letter with an accent, though people type them as one. */
const TYPED_AS: Readonly<Record<string, string>> = {
  ø: 'o',
  đ: 'd',
  ð: 'd',
  ħ: 'h',
  ı: 'i',
  ł: 'l',
  ŧ: 't',
  æ: 'ae',
  œ: 'oe',
  ß: 'ss',
  þ: 'th',
};
const SPECIAL_LETTERS = new RegExp(`[${Object.keys(TYPED_AS).join('')}]`, 'g');

/** Without apostrophes, and with letters that every keyboard has. Accents stay. The text is in small letters. */
export function withTypedLetters(text: string): string {
  return text.replace(APOSTROPHES, '').replace(SPECIAL_LETTERS, (letter) => TYPED_AS[letter] ?? letter);
}

/** A text as a search compares it, so that "dont" and "cafe" find "Don’t" and "Café". */
export function toSearchText(text: string): string {
  const lower = text.toLowerCase();
  // Most texts of a big library need nothing more.
  if (!/['`\x80-\uffff]/.test(lower)) return lower;
  return withTypedLetters(lower.normalize('NFD').replace(/[\u0300-\u036f]/g, ''));
}
