/*
 * Analyses the genres of the library and changes them across tracks. Reading goes through SQL on
 * the database worker, and the analysis is cached until the state of the tracks differs, it gets
 * too old or someone invalidates it. A change first finds the tracks by genre, then gives the tag
 * editor one edit for each as a single batch. What a track really gets is worked out only when the
 * editor runs the plan with the tags of that moment.
 */
import { failureOf } from '../../../common/failures';
import type { GenreOperationResult } from '../../../common/tags';
import type { SqlQueryRunner } from '../../database/worker/database-worker-service';
import { logger } from '../../logger';
import { type EditedTrack, PartlyEditedError, type TagEditor } from '../change-log/tag-editor';
import { analyzeGenres, type GenreAnalysis, parseCompoundGenre } from './genre-analyzer';

interface Collaborators {
  editor: Pick<TagEditor, 'edit'>;
  worker: SqlQueryRunner;
}

interface CachedAnalysis {
  analysis: Promise<GenreAnalysis>;
  /** What the library was then. */
  state: string;
  /**
   * Taken from performance.now(), so a change of the system clock does not affect the age.
   */
  builtMs: number;
}

/**
 * Five minutes. The state shows only the number of tracks and the latest scan, so other changes
 * are noticed through invalidateCache or once this time is over.
 */
const GENRE_CACHE_TTL_MS = 300_000;

/** Another one once tracks were read, came or went. */
const STATE = `SELECT count(*) || ' ' || ifnull(max(scannedAt), '') AS state FROM tracks`;
/** A track without genres has one row, with none. Nothing can be written into files that are missing. */
const COUNT_GENRES = `SELECT genre.value AS name, count(*) AS count
  FROM tracks LEFT JOIN json_each(tracks.tags, '$.genre') genre WHERE +isMissing = 0 GROUP BY genre.value`;
/**
 * The names arrive as one JSON array, so a single parameter holds any number of them. EXISTS
 * yields a track once even when several names match. The unary plus keeps SQLite from choosing an
 * index on isMissing.
 */
const FIND_TRACKS = `SELECT id FROM tracks
  WHERE +isMissing = 0 AND EXISTS (SELECT 1 FROM json_each(tags, '$.genre') WHERE value IN (SELECT value FROM json_each(?)))`;
/**
 * DISTINCT counts a track once even if its list has the same genre twice.
 */
const COUNT_TRACKS = `SELECT genre.value AS name, count(DISTINCT tracks.id) AS count
  FROM tracks JOIN json_each(tracks.tags, '$.genre') genre
  WHERE +isDeleted = 0 AND +isMissing = 0 AND genre.value IN (SELECT value FROM json_each(?)) GROUP BY name`;

interface Count {
  name: string | null;
  count: number;
}

/** The genres of the library, and what the user does to all tracks of one. */
export class GenreService {
  readonly #editor: Collaborators['editor'];
  readonly #worker: SqlQueryRunner;
  #cache: CachedAnalysis | undefined;

  constructor({ editor, worker }: Collaborators) {
    this.#editor = editor;
    this.#worker = worker;
  }

  /** Whoever asks at the same time shares one analysis. */
  async getAnalysis(): Promise<GenreAnalysis> {
    const [{ state = '' } = {}] = await this.#worker.query<{ state?: string }>(STATE);
    const isFresh = this.#cache?.state === state && performance.now() - this.#cache.builtMs < GENRE_CACHE_TTL_MS;
    if (this.#cache && isFresh) return this.#cache.analysis;
    // The state was read before the analysis begins. If a scan ends in between, the next call sees
    // another state and analyses again, rather than keeping older counts under the newer state.
    const cache = { analysis: this.analyze(), state, builtMs: performance.now() };
    this.#cache = cache;
    // A failed analysis is not kept, so the next call tries again. The comparison protects a newer
    // entry that has taken its place meanwhile. Callers still get the error from the promise
    // returned below.
    cache.analysis.catch(() => {
      if (this.#cache === cache) this.#cache = undefined;
    });
    return cache.analysis;
  }

  async analyze(): Promise<GenreAnalysis> {
    const counts = await this.#worker.query<Count>(COUNT_GENRES);
    const named = counts.flatMap(({ name, count }) => (name === null ? [] : [[name, count] as const]));
    const tracksWithoutGenres = counts.find(({ name }) => name === null)?.count ?? 0;
    return analyzeGenres(Object.fromEntries(named), tracksWithoutGenres);
  }

  /** For tags that were edited. What a scan has read is noticed without it. */
  invalidateCache(): void {
    if (this.#cache) logger.debug('[GENRES IPC] Cache invalidated');
    this.#cache = undefined;
  }

  /** In the order of the genres. */
  async countTracks(genres: string[]): Promise<number[]> {
    const rows = await this.#worker.query<Count>(COUNT_TRACKS, [JSON.stringify(genres)]);
    const counts = new Map(rows.map(({ name, count }) => [name, count]));
    // A genre that no track has yields no row, and counts as 0.
    return genres.map((genre) => counts.get(genre) ?? 0);
  }

  async consolidateGenres(variations: string[], canonical: string): Promise<GenreOperationResult> {
    // With "house" and "House" merged into "House", the list house, Techno, House becomes House,
    // Techno. A blank canonical name removes the variations instead.
    const merge = (genres: string[]) =>
      unique(genres.map((genre) => (variations.includes(genre) ? canonical : genre))).filter((genre) => genre.trim());
    // A track that has only the canonical spelling needs no change, so it is not looked for.
    const others = variations.filter((genre) => genre !== canonical);
    const result = await this.#change(others, merge, 'consolidating genres');
    const doing = `Consolidated ${variations.length} variations into "${canonical}"`;
    return report(result, (count) => `${doing} across ${count} tracks`);
  }

  async removeGenre(genre: string): Promise<GenreOperationResult> {
    const result = await this.#change([genre], (genres) => genres.filter((other) => other !== genre), 'removing genre');
    return report(result, (count) => `Removed genre "${genre}" from ${count} tracks`);
  }

  async replaceGenre(oldName: string, newName: string): Promise<GenreOperationResult> {
    // The new name takes the place of the old one, unless it already stands earlier in the list. A
    // blank one is dropped when the editor cleans the values.
    const replace = (genres: string[]) => unique(genres.map((genre) => (genre === oldName ? newName : genre)));
    const result = await this.#change([oldName], replace, 'replacing genre');
    return report(result, (count) => `Replaced "${oldName}" with "${newName}" in ${count} tracks`);
  }

  async splitCompoundGenre(compound: string): Promise<GenreOperationResult> {
    const parts = parseCompoundGenre(compound);
    // The parts go to the end, without those already there: splitting "Rock/Pop" in Rock/Pop,
    // House, Rock gives House, Rock, Pop.
    const split = (genres: string[]) => unique([...genres.filter((genre) => genre !== compound), ...parts]);
    const result = await this.#change([compound], split, 'splitting compound genre');
    const doing = `Split compound genre "${compound}" into [${parts.join(', ')}]`;
    return report(result, (count) => `${doing} across ${count} tracks`);
  }

  /** Changes the genres of all tracks that have one of these. */
  async #change(
    genres: string[],
    change: (genres: string[]) => string[],
    doing: string,
  ): Promise<GenreOperationResult> {
    let tracksUpdated = 0;
    // All edits share this plan. The editor calls it with the current tags, which may have changed
    // since the worker found the track.
    const plan = ({ tags: { genre = [] } }: EditedTrack) => {
      const changed = change(genre);
      // Order matters in this comparison. An unchanged list yields no plan, so the track is
      // neither stored nor counted.
      if (changed.length === genre.length && changed.every((name, index) => name === genre[index])) return undefined;
      tracksUpdated += 1;
      return { values: { genre: changed } };
    };
    try {
      const tracks = await this.#worker.query<{ id: number }>(FIND_TRACKS, [JSON.stringify(genres)]);
      const edits = tracks.map(({ id }) => ({ trackId: id, plan }));
      // As one batch, the tracks stored before a failure are taken back.
      await this.#editor.edit(edits, { source: 'genre_cleanup' });
      return { success: true, tracksUpdated };
    } catch (error) {
      logger.error(`[GENRE SERVICE] Error ${doing}:`, error);
      // The count made while planning does not hold after a failure. What stays is what the editor
      // could not take back, or nothing.
      const left = error instanceof PartlyEditedError ? error.changed : 0;
      return { success: false, tracksUpdated: left, ...failureOf(error) };
    }
  }
}

/**
 * A Set keeps the first place of each name, so the order of the others stays.
 */
const unique = (genres: string[]) => [...new Set(genres)];

function report(result: GenreOperationResult, describe: (count: number) => string): GenreOperationResult {
  if (result.success) logger.info(`[GENRE SERVICE] ${describe(result.tracksUpdated)}`);
  return result;
}
