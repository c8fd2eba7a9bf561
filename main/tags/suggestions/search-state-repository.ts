/*
 * Keeps one row for each searched track, with the time of the search and the suggestions as JSON.
 * A search stores its result here, replacing an earlier one, and fields are taken out of it one by
 * one as they are settled. Reading everything and counting go through the database worker, while
 * changes run directly on the database. Damaged JSON is passed over both in the query and when a
 * single row is parsed.
 */
import { eq } from 'drizzle-orm';
import type { SearchedTracks, TagSuggestion } from '../../../common/tags';
import type { JsonList } from '../../../platform/desktop-shell';
import type { DataSource } from '../../database/data-source';
import { metadataSearchState as state } from '../../database/tables/tag-changes';
import type { DatabaseWorkerService } from '../../database/worker/database-worker-service';
import { AWAITS_TAG_SEARCH } from '../../library/tracks/awaiting-tag-search';
import { logger } from '../../logger';

/** One damaged row must not hide all others. */
const SELECT_SUGGESTIONS = `SELECT suggestionsJson FROM metadata_search_state
  JOIN tracks t ON t.id = trackId AND t.isDeleted = 0
  WHERE trackId BETWEEN ? AND ? AND json_valid(suggestionsJson)
    AND json_type(suggestionsJson, '$.trackId') = 'integer' AND json_type(suggestionsJson, '$.fields') = 'object'`;
/** So many track ids travel together. */
const PART = 20_000;

type Worker = Pick<DatabaseWorkerService, 'query' | 'queryJson'>;

/** Which tracks were searched online for better tags, and the suggestions that are still open. */
export class SearchStateRepository {
  readonly #db: DataSource;
  readonly #worker: Worker;

  constructor(db: DataSource, worker: Worker) {
    this.#db = db;
    this.#worker = worker;
  }

  /** The suggestions for the library's tracks. Put together on a thread: thousands of them are many megabytes. */
  async getAll(): Promise<JsonList> {
    const [last] = await this.#worker.query<{ id: number | null }>(
      'SELECT max(trackId) AS id FROM metadata_search_state',
    );
    // Ids start a new part at each multiple of 20000, hence the added one: a highest id of 20000
    // needs two parts, 0 to 19999 and 20000 to 39999. The upper ends are one less because BETWEEN
    // includes both. An empty table yields one part, which finds nothing.
    const count = Math.ceil(((last?.id ?? 0) + 1) / PART);
    const parts = Array.from({ length: count }, (_, part) => [part * PART, (part + 1) * PART - 1]);
    return this.#worker.queryJson(SELECT_SUGGESTIONS, ...parts);
  }

  async countPending(): Promise<number> {
    const count = `SELECT count(*) AS c FROM tracks WHERE isDeleted = 0 AND ${AWAITS_TAG_SEARCH}`;
    const [row] = await this.#worker.query<{ c: number }>(count);
    return row?.c ?? 0;
  }

  /** Tracks that have left the library meanwhile are passed over. */
  markSearched({ trackIds, hasSuggestions = {}, suggestions = {} }: SearchedTracks): void {
    const now = new Date();
    // One transaction for the whole list, so either all of these tracks are marked or none.
    this.#db.transaction(() => {
      for (const trackId of trackIds) {
        const suggestion = suggestions[trackId];
        // Selecting from the tracks instead of inserting plain values yields no row for a deleted
        // or unknown id, and so inserts nothing.
        this.#db.run(
          `INSERT INTO metadata_search_state (trackId, searchedAt, hasSuggestions, suggestionsJson)
          SELECT id, ?, ?, ? FROM tracks WHERE id = ? AND isDeleted = 0
          ON CONFLICT (trackId) DO UPDATE SET searchedAt = excluded.searchedAt,
            hasSuggestions = excluded.hasSuggestions, suggestionsJson = excluded.suggestionsJson`,
          [now, hasSuggestions[trackId] ?? false, suggestion ? JSON.stringify(suggestion) : null, trackId],
        );
      }
    });
  }

  clear(): void {
    this.#db.run('DELETE FROM metadata_search_state');
    logger.info('[MetadataSearchState] Cleared all search state');
  }

  /** The track still counts as searched when none of its suggestions is left. */
  clearSuggestionFields(trackId: number, fields: string[]): void {
    const row = this.#db.orm.select().from(state).where(eq(state.trackId, trackId)).get();
    const suggestion = row && parseSuggestion(trackId, row.suggestionsJson);
    // Covers a track that was never searched, one without suggestions and one whose JSON is
    // damaged. Their rows stay as they are.
    if (!suggestion) return;
    // With title and genre open, clearing title keeps genre. Clearing both leaves no field, and
    // the row then holds null instead of an empty suggestion.
    const left = Object.entries(suggestion.fields).filter(([field]) => !fields.includes(field));
    const hasSuggestions = left.length > 0;
    const suggestionsJson = hasSuggestions ? JSON.stringify({ ...suggestion, fields: Object.fromEntries(left) }) : null;
    // Leaves the time of the search alone and keeps the row, which is what marks the track as
    // searched.
    this.#db.orm.update(state).set({ hasSuggestions, suggestionsJson }).where(eq(state.trackId, trackId)).run();
  }
}

/**
 * Yields nothing for missing, unparsable or wrongly built JSON, and never throws, so callers need
 * only one check.
 */
function parseSuggestion(trackId: number, json: string | null): TagSuggestion | undefined {
  if (!json) return undefined;
  try {
    const suggestion = JSON.parse(json);
    // The JSON text null parses without an error, hence the optional access. The fields are tested
    // for being set as well, because null also has the type object.
    if (typeof suggestion?.trackId === 'number' && suggestion.fields && typeof suggestion.fields === 'object')
      return suggestion;
    logger.warn(`[MetadataSearchState] Invalid suggestion structure for track ${trackId}, skipping`);
  } catch (error) {
    // One damaged row must not hide all others.
    logger.warn(`[MetadataSearchState] Failed to parse suggestions for track ${trackId}:`, error);
  }
  return undefined;
}
