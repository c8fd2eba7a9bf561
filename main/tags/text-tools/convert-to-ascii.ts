/** Letters that are no others with a mark. */
const ASCII_TRANSLITERATIONS: Readonly<Record<string, string>> = {
  æ: 'ae',
  Æ: 'AE',
  ß: 'ss',
  ø: 'o',
  Ø: 'O',
  đ: 'd',
  Đ: 'D',
  ł: 'l',
  Ł: 'L',
  œ: 'oe',
  Œ: 'OE',
  ð: 'd',
  Ð: 'D',
  þ: 'th',
  Þ: 'TH',
};

/** Takes letters for the plain ones that they look like. Those of other scripts stay, as do the excluded ones. */
export function convertToAscii(text: string, excluded: ReadonlySet<string> = new Set()): string {
  return text.replace(/\P{M}\p{M}*/gu, (letter) => {
    const whole = letter.normalize('NFC');
    if (excluded.has(whole) || excluded.has(whole.toLowerCase())) return letter;
    const plain = letter.normalize('NFD').replace(/\p{M}/gu, '');
    const converted = ASCII_TRANSLITERATIONS[plain] ?? plain;
    return isAscii(converted) ? converted : letter;
  });
}

function isAscii(text: string): boolean {
  return [...text].every((character) => character <= '\x7f');
}
