import { normalizeAlnum, wordsOf } from './title-words';

/** What is added to a title: "(Tideline Remix)", " - Live". */
const ADDITIONS = /[([{]([^)\]}]*)[)\]}]|\s[-–—]\s(.*)$/g;
const GUESTS = /^(?:featuring|with|prod|produced)\b/;
const YEAR = /^(?:19|20)\d\d$/;

/** Whoever wants one of these is content with any version of the song that nobody has made anew. */
const USUAL_WORDS = new Set(
  `original remix mix edit version ver extended short intro outro clean dirty explicit radio album single main full
  remaster remastered bootleg rework flip mashup`.split(/\s+/),
);
/** These sound different enough to disappoint who asked for the song itself. */
const RECASTS = `remix bootleg rework flip mashup dub vip live acoustic instrumental inst karaoke acapella acappella
  acapela`.split(/\s+/);

const plainWordsOf = (text: string) => wordsOf(normalizeAlnum(text, true));

/** The words that single out one version, such as "Tideline" or "acoustic". */
function versionNames(title: string): string[] {
  return [...title.matchAll(ADDITIONS)]
    .map(([, inBrackets, afterDash]) => plainWordsOf(inBrackets ?? afterDash ?? ''))
    .filter((words) => !GUESTS.test(words[0] ?? ''))
    .flat()
    .filter((word) => !USUAL_WORDS.has(word) && !YEAR.test(word));
}

/** Whether a version of a song, by all that is written of it, is one that the user has in mind with this title. */
export function isWantedVersion(wantedTitle: string, found: string): boolean {
  const foundWords = new Set(plainWordsOf(found));
  const names = versionNames(wantedTitle);
  if (names.length > 0) return names.every((name) => foundWords.has(name));
  const wanted = plainWordsOf(wantedTitle);
  return RECASTS.every((word) => !foundWords.has(word) || wanted.includes(word));
}
