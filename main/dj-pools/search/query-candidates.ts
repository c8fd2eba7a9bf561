import type { WantedTrack } from '../../../common/dj-pools';
import { needsAllLetters } from '../../../common/pool-match';
import { toPlainLetters } from '../../../common/title-words';

/** What people write in one way and sites in another. */
const VARIATIONS: [pattern: RegExp, replacement: string][] = [
  [/\bwanna\b/gi, 'want to'],
  [/\bwant to\b/gi, 'wanna'],
  [/\bgonna\b/gi, 'going to'],
  [/\bgotta\b/gi, 'got to'],
  [/(?<!\w)['’]?til\b/gi, 'until'],
  [/&/g, ' and '],
  [/\bfeaturing\b/gi, 'feat'],
  [/\bfeat\b\.?/gi, 'ft'],
  [/\bft\b\.?/gi, 'feat'],
];

const MOST_TITLE_WORDS = 3;

/**
 * What to type into a site's search, the most exact text first. Many sites find nothing when a single word is not
 * theirs.
 */
export function buildQueryCandidates({ artist, title }: WantedTrack): string[] {
  const by = (text: string) => `${artist ?? ''} ${text}`.trim();
  const core = stripParentheticals(title ?? '');
  const words = core.split(' ');
  const candidates = [
    by(title ?? ''),
    by(core),
    ...(words.length > MOST_TITLE_WORDS ? [by(words.slice(0, MOST_TITLE_WORDS + 1).join(' '))] : []),
    ...queryVariations(by(core)),
    ...(significantTokens(core).length >= 2 ? [core] : []),
  ];
  const [exact = '', ...looser] = candidates.map(cleanQuery);
  // Some sites find a name only with its accents.
  const asWritten = by(core).toLowerCase().normalize('NFC');
  const hasAccents = /\p{M}/u.test(asWritten.normalize('NFD'));
  return [...new Set([exact, hasAccents ? asWritten : '', ...looser])].filter(Boolean);
}

function queryVariations(text: string): string[] {
  return VARIATIONS.flatMap(([pattern, replacement]) => {
    const varied = text.replace(pattern, replacement);
    return varied === text ? [] : [varied];
  });
}

/** In small letters, without accents and signs. Texts in other scripts than ours keep their letters. */
export function cleanQuery(text: string): string {
  return collapseInitials(wordsOf(text.replace(/['’]/g, '')).join(' '));
}

/** "d j snake" is "dj snake". */
function collapseInitials(text: string): string {
  return text.replace(/(?<!\S)[a-z](?: [a-z])+(?!\S)/g, (initials) => initials.replaceAll(' ', ''));
}

function stripParentheticals(text: string): string {
  return text
    .replace(/\([^)]*\)|\[[^\]]*\]|\{[^}]*\}/g, ' ')
    .replace(/\s+/g, ' ')
    .trim();
}

/** The words that tell whether an address or a page is about a track. */
export function significantTokens(text: string, shortest = 2): string[] {
  return wordsOf(text).filter((word) => word.length >= shortest);
}

/** A word of which the letters a to z leave nothing stays as it is. */
function wordsOf(text: string): string[] {
  const words = text.split(/\s+/).map((word) => {
    const usual = toPlainLetters(word).replace(/[^a-z0-9]/g, ' ');
    return needsAllLetters(word, usual) ? word.toLowerCase().replace(/[^\p{L}\p{M}\p{N}]/gu, ' ') : usual;
  });
  return words.join(' ').split(' ').filter(Boolean);
}
