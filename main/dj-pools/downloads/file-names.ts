import type { RoutingCondition, VariantText } from '../../../common/dj-pools';
import { DEVICE_NAME } from '../../files/device-names';
import { shorten } from '../../files/shorten';

/** Leaves room for an ending and a number: most file systems take 255. */
const LONGEST_NAME = 200;

/** Control characters, and those that turn the direction: with one of them, "exe.mp3" can be the look of "3pm.exe". */
// biome-ignore lint/suspicious/noControlCharactersInRegex: they are what must not be in a name.
const UNSEEN = /[\u0000-\u001f\u007f-\u009f\u200e\u200f\u202a-\u202e\u2066-\u2069]+/g;

/** The ending that says what a file is, with its dot. What else follows a dot is a part of the name: "Song feat. Band". */
export const endingOf = (name: string) => /\.[a-z0-9]{1,5}$/i.exec(name)?.[0] ?? '';

/** A name that every desktop's file systems take. */
export function sanitizeFilename(name: string): string {
  const ending = endingOf(name);
  const base = name
    .slice(0, name.length - ending.length)
    .replace(UNSEEN, ' ')
    .replace(/[/\\:*?"<>|]+/g, '-')
    .replace(/\s*-(?:\s*-)+\s*/g, ' - ')
    .replace(/\s{2,}/g, ' ');
  const kept = trimEnds(shorten(trimEnds(base), LONGEST_NAME)).replace(DEVICE_NAME, '_$&');
  return kept ? kept + ending.toLowerCase() : `download${ending.toLowerCase() || '.bin'}`;
}

const trimEnds = (text: string) => text.replace(/^[\s.-]+|[\s.-]+$/g, '');

/** The names for a download, best first, so that it takes no other file's place: first its version tells it apart. */
export function* freeNames(name: string, label: string): Generator<string, never> {
  const first = sanitizeFilename(name);
  const ending = endingOf(first);
  const baseOf = (fullName: string) => fullName.slice(0, fullName.length - ending.length);
  yield first;
  const isTold = !label || baseOf(first).includes(label);
  const second = isTold ? first : sanitizeFilename(`${baseOf(first)} (${label})${ending}`);
  if (second !== first) yield second;
  for (let number = 2; ; number += 1) yield `${baseOf(second)} (${number})${ending}`;
}

const VIDEO = /\b(?:video|music\s*video|mv|hd|4k)\b/i;

export function inferFileType({ variantLabel, title }: Pick<VariantText, 'variantLabel' | 'title'>): 'audio' | 'video' {
  return VIDEO.test(`${variantLabel} ${title}`) ? 'video' : 'audio';
}

export function inferLyricsVersion({
  variantLabel,
}: Pick<VariantText, 'variantLabel'>): RoutingCondition['lyricsVersion'] {
  if (/\bclean\b/i.test(variantLabel)) return 'clean';
  return /\b(?:dirty|explicit)\b/i.test(variantLabel) ? 'dirty' : undefined;
}
