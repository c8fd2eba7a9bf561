const PRESERVED_WORDS = new Set(
  `DJ MC EP LP UK US NYC LA SF DC TV CD VIP ID OK II III IV VI VII VIII IX XI XII VS FM AM BPM OG AV HD HQ R&B`.split(
    ' ',
  ),
);
const MINOR_WORDS = new Set('the a an of in on at to for and but or nor ft feat'.split(' '));
/** Capitals count in many of them, as in "bit.ly/aBc". */
const ADDRESS = /:\/\/|^\P{L}*www\.|\w@\w|\w\.[a-z]{2,}\//iu;

/** Every word with a capital, but for the short ones in the middle. Abbreviations keep theirs. */
export function toTitleCase(text: string): string {
  const words = [...text.matchAll(/\S+/g)];
  const last = words.length - 1;
  let index = -1;
  return text.replace(/\S+/g, (word) => {
    index += 1;
    return capitalize(word, index > 0 && index < last);
  });
}

function capitalize(word: string, isInside: boolean): string {
  if (ADDRESS.test(word)) return word;
  // The letters of "21st" and "the 90s" belong to the number.
  if (/^\P{L}*\d['’]?(?:s|st|nd|rd|th)\P{L}*$/iu.test(word)) return word.toLowerCase();
  // What stands around the letters, such as brackets, stays.
  return word.replace(/\p{L}(?:.*[\p{L}\p{M}])?/u, (core) => {
    const upper = core.toUpperCase() === 'RNB' ? 'R&B' : core.toUpperCase();
    if (PRESERVED_WORDS.has(upper)) return upper;
    const lower = lowerCase(core);
    if (isInside && MINOR_WORDS.has(lower)) return lower;
    const [first = '', ...rest] = lower;
    return first.toUpperCase() + rest.join('');
  });
}

/**
 * "Hip-Hop", "Pop/Dance", "Song_(Clean)", "O'Connor" and "McFadden" keep their second capital, unless all letters are
 * capitals.
 */
function lowerCase(word: string): string {
  if (word === word.toUpperCase()) return word.toLowerCase();
  return word.replace(/(?<![-/_([]|^(?:[dlo]['’]|mc))./gisu, (letter) => letter.toLowerCase());
}
