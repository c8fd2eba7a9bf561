import { eq, isNotNull } from 'drizzle-orm';
import type { SearchedTracks, SearchStateSnapshot, TagSuggestion } from '../../../common/tags';
import type { DataSource } from '../../database/data-source';
import { metadataSearchState as state } from '../../database/tables/tag-changes';
import type { SqlQueryRunner } from '../../database/worker/database-worker-service';
import { logger } from '../../logger';

/** The online search needs a title and an artist. */
const COUNT_PENDING_AI_SEARCH_SQL = `SELECT count(*) AS c FROM tracks
  WHERE isDeleted = 0 AND trim(tags ->> '$.title') <> ''
    AND json_type(tags, '$.artist') = 'array'
    AND EXISTS (SELECT 1 FROM json_each(tags, '$.artist') WHERE trim(value) <> '')
    AND id NOT IN (SELECT trackId FROM metadata_search_state)`;

/** Which tracks were searched online for better tags, and the suggestions that are still open. */
export class SearchStateRepository {
  readonly #db: DataSource;
  readonly #worker: SqlQueryRunner;

  constructor(db: DataSource, worker: SqlQueryRunner) {
    this.#db = db;
    this.#worker = worker;
  }

  getAll(): SearchStateSnapshot {
    const searched = this.#db.orm.select({ trackId: state.trackId }).from(state).all();
    const open = this.#db.orm.select().from(state).where(isNotNull(state.suggestionsJson)).all();
    const suggestions = open.flatMap(({ trackId, suggestionsJson }) => {
      const suggestion = parseSuggestion(trackId, suggestionsJson);
      return suggestion ? [[trackId, suggestion] as const] : [];
    });
    const counts = `${searched.length} searched track IDs and ${suggestions.length} suggestions`;
    logger.info(`[MetadataSearchState] Loaded ${counts} from database`);
    return {
      searchedTrackIds: searched.map(({ trackId }) => trackId),
      suggestions: Object.fromEntries(suggestions),
    };
  }

  async countPending(): Promise<number> {
    const [row] = await this.#worker.query<{ c: number }>(COUNT_PENDING_AI_SEARCH_SQL);
    return row?.c ?? 0;
  }

  /** Tracks that have left the library meanwhile are passed over. */
  markSearched({ trackIds, hasSuggestions = {}, suggestions = {} }: SearchedTracks): void {
    const now = new Date();
    this.#db.transaction(() => {
      for (const trackId of trackIds) {
        const suggestion = suggestions[trackId];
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
    if (!suggestion) return;
    const left = Object.entries(suggestion.fields).filter(([field]) => !fields.includes(field));
    const hasSuggestions = left.length > 0;
    const suggestionsJson = hasSuggestions ? JSON.stringify({ ...suggestion, fields: Object.fromEntries(left) }) : null;
    this.#db.orm.update(state).set({ hasSuggestions, suggestionsJson }).where(eq(state.trackId, trackId)).run();
  }
}

function parseSuggestion(trackId: number, json: string | null): TagSuggestion | undefined {
  if (!json) return undefined;
  try {
    const suggestion = JSON.parse(json);
    if (typeof suggestion?.trackId === 'number' && suggestion.fields && typeof suggestion.fields === 'object')
      return suggestion;
    logger.warn(`[MetadataSearchState] Invalid suggestion structure for track ${trackId}, skipping`);
  } catch (error) {
    // One damaged row must not hide all others.
    logger.warn(`[MetadataSearchState] Failed to parse suggestions for track ${trackId}:`, error);
  }
  return undefined;
}
