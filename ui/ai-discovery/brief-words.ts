/*
 * Turns a brief into two short texts: a headline for the running conversation and a title for a
 * set. Both join their parts with a dot and leave out empty ones, but the headline stays empty
 * without a telling occasion, while the title falls back to the caller's text.
 */
import type { PlaylistBrief } from './discovery-records';

const LONGEST_HEADLINE = 120;
const SAYS_NOTHING = ['', 'unknown', 'tbd', 'n/a', 'unspecified'];

const isGeneric = (occasion: string | null | undefined): boolean =>
  SAYS_NOTHING.includes((occasion ?? '').trim().toLowerCase());

/** "wedding_reception" as a person writes it. */
const inWords = (occasion: string): string => occasion.replace(/[-_]+/g, ' ').trim();

const capitalized = (words: string): string => words.charAt(0).toUpperCase() + words.slice(1);

/**
 * Empty entries go before the cut, so they take no place: with two allowed, pop, "" and country
 * give "pop + country".
 */
const genresOf = ({ genre_blend }: PlaylistBrief, most: number): string =>
  (genre_blend ?? []).filter(Boolean).slice(0, most).join(' + ');

/** What the conversation is about so far: "Wedding reception · pop + country". Empty as long as nobody knows. */
export function briefHeadline(brief: PlaylistBrief | null, untitled: string): string {
  if (!brief || isGeneric(brief.occasion)) return '';
  // "--" is not generic but has no words left, so the fallback takes its place.
  const occasion = capitalized(inWords(brief.occasion ?? '').toLowerCase()) || untitled;
  const headline = [occasion, genresOf(brief, 3) || brief.mood_modifier].filter(Boolean).join(' · ');
  return headline.length > LONGEST_HEADLINE ? `${headline.slice(0, LONGEST_HEADLINE - 3)}...` : headline;
}

/** The title of a set, with or without a name. */
export function briefDisplayName(
  name: string | null | undefined,
  brief: PlaylistBrief | null | undefined,
  untitled: string,
): string {
  if (name) return name;
  if (!brief) return untitled;
  const occasion = isGeneric(brief.occasion) ? '' : capitalized(inWords(brief.occasion ?? ''));
  return [occasion, genresOf(brief, 2), eraOf(brief)].filter(Boolean).join(' · ') || untitled;
}

/** "1990s", "1995–2005", "2000". */
function eraOf({ era_band }: PlaylistBrief): string {
  const [first, last] = era_band ?? [];
  if (!first || !last) return '';
  if (first === last) return String(first);
  // 1990 to 1999 spans 9 and starts on a ten, so it is "1990s"; 1995 to 2005 stays a range.
  return last - first === 9 && first % 10 === 0 ? `${first}s` : `${first}–${last}`;
}
