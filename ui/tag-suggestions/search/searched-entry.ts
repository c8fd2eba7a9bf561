import type { BestMatch, MetadataSourceResult } from '../../../common/tags';

/** What the cloud has found out about a track. */
export interface SearchedEntry {
  found: boolean;
  /** What its sources agree on. */
  bestMatch?: BestMatch;
  results?: MetadataSourceResult[];
}

type Fields = Partial<Record<string, unknown>>;

/** Longer ones are no names, and more of them no choice. */
const LONGEST_NAME = 500;
const MOST_VALUES = 100;

/**
 * The cloud passes on what its sources say, and they say all kinds of things: nothing where a list belongs, figures as
 * texts, line breaks in names. What comes out of here can be shown, stored and written into files. Nothing for a track
 * that was not looked up.
 */
export function readEntry(entry: unknown): SearchedEntry | undefined {
  if (!isRecord(entry)) return undefined;
  return {
    found: Boolean(entry.found),
    bestMatch: isRecord(entry.bestMatch) ? readBestMatch(entry.bestMatch) : undefined,
    results: listOf(entry.results, (result) => (isRecord(result) ? readResult(result) : undefined)),
  };
}

function readBestMatch({ artist, title, album, genres, confidence, popularity, labels }: Fields): BestMatch {
  return {
    artist: nameIn(artist) ?? '',
    title: nameIn(title) ?? '',
    album: nameIn(album) ?? '',
    genres: listOf(genres, nameIn),
    confidence: numberIn(confidence) ?? 0,
    popularity: numberIn(popularity),
    labels: listOf(labels, nameIn),
  };
}

function readResult(result: Fields): MetadataSourceResult {
  const year = numberIn(result.year);
  return {
    source: nameIn(result.source) ?? 'unknown',
    confidence: numberIn(result.confidence) ?? 0,
    title: nameIn(result.title),
    artist: nameIn(result.artist),
    album: nameIn(result.album),
    year: Number.isInteger(year) ? year : undefined,
    genres: listOf(result.genres, nameIn),
    styles: listOf(result.styles, nameIn),
    labels: listOf(result.labels, (label) => {
      const name = isRecord(label) ? nameIn(label.name) : undefined;
      return name === undefined ? undefined : { name };
    }),
  };
}

function listOf<Value>(values: unknown, read: (value: unknown) => Value | undefined): Value[] {
  const first = [values].flat().slice(0, MOST_VALUES);
  return first.map(read).filter((value) => value !== undefined);
}

function nameIn(value: unknown): string | undefined {
  if (typeof value !== 'string' && typeof value !== 'number') return undefined;
  const name = String(value)
    .replace(/[\p{Cc}\p{Cs}]+/gu, ' ')
    .trim();
  return name.length <= LONGEST_NAME && name ? name : undefined;
}

function numberIn(value: unknown): number | undefined {
  const number = typeof value === 'string' && value.trim() ? Number(value) : value;
  return typeof number === 'number' && Number.isFinite(number) ? number : undefined;
}

const isRecord = (value: unknown): value is Fields => typeof value === 'object' && value !== null;
