import { z } from 'zod';
import type { BestMatch, MetadataSourceResult } from '../../../common/tags';

/** What the cloud has found out about a track. */
export interface SearchedEntry {
  found: boolean;
  /** What its sources agree on. */
  bestMatch?: BestMatch;
  results?: MetadataSourceResult[];
}

/** Longer ones are no names, and more of them no choice. */
const LONGEST_NAME = 500;
const MOST_VALUES = 100;

/**
 * The cloud passes on what its sources say, and they say all kinds of things: nothing where a list belongs, figures as
 * texts, line breaks in names. What comes out of here can be shown, stored and written into files.
 */
const someName = z
  .union([z.string(), z.number()])
  .transform((value) =>
    String(value)
      .replace(/[\p{Cc}\p{Cs}]+/gu, ' ')
      .trim(),
  )
  .pipe(z.string().min(1).max(LONGEST_NAME));
const name = someName.optional().catch(undefined);

const someFigure = z.union([z.number(), z.string().trim().min(1).transform(Number)]).pipe(z.number());
const figure = someFigure.optional().catch(undefined);

/** What cannot be read is left out. */
function listOf<Value>(entry: z.ZodType<Value | undefined>) {
  return z
    .unknown()
    .optional()
    .transform((values) => [values].flat().slice(0, MOST_VALUES))
    .pipe(z.array(entry))
    .transform((values) => values.filter((value) => value !== undefined));
}

const bestMatch = z.object({
  artist: someName.catch(''),
  title: someName.catch(''),
  album: someName.catch(''),
  genres: listOf(name),
  confidence: someFigure.catch(0),
  popularity: figure,
  labels: listOf(name),
});

const sourceResult = z.object({
  source: someName.catch('unknown'),
  confidence: someFigure.catch(0),
  title: name,
  artist: name,
  album: name,
  year: someFigure.pipe(z.int()).optional().catch(undefined),
  genres: listOf(name),
  styles: listOf(name),
  labels: listOf(
    z
      .object({ name })
      .transform((label) => (label.name === undefined ? undefined : { name: label.name }))
      .catch(undefined),
  ),
});

/** Nothing for a track that was not looked up. */
export const searchedEntry: z.ZodType<SearchedEntry | undefined> = z
  .object({
    found: z.unknown().optional().transform(Boolean),
    bestMatch: bestMatch.optional().catch(undefined),
    results: listOf(sourceResult.optional().catch(undefined)),
  })
  .optional()
  .catch(undefined);
