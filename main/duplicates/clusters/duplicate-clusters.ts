/*
 * Lists clusters of alike tracks page by page and counts what the filters can offer. Both public
 * methods turn filters into Conditions, pieces of SQL with their parameters, and run them through
 * the worker. The rows of a page go to ClusterViews, which builds what is shown of them. A page
 * that has a successor carries a cursor made from the id of its last cluster, and the caller hands
 * it back to go on from there.
 */
import type {
  ClusterFilterMetadata,
  ClusterFilters,
  ClusterPage,
  ClusterPageRequest,
  DuplicateConfidence,
  DuplicateGroupStatus,
} from '../../../common/duplicates';
import type { SqlQueryRunner } from '../../database/worker/database-worker-service';
import { ALL_CLUSTERS, allOf, type Condition, IS_OPEN, meantBy, withOpenPair, withTracks } from './cluster-filters';
import type { ClusterViews, StoredCluster } from './cluster-views';
import { countGenres, type TaggedClusters } from './genre-counts';

const PAGE_SIZE = 50;
/** The surest first. No two clusters share a place. */
const PLACE = `CASE confidence WHEN 'high' THEN 1 WHEN 'medium' THEN 2 ELSE 3 END, -avgConfidenceScore, id`;

/** What the last scan has found, as the user goes through it. */
export class DuplicateClusters {
  readonly #worker: SqlQueryRunner;
  readonly #views: ClusterViews;

  constructor(worker: SqlQueryRunner, views: ClusterViews) {
    this.#worker = worker;
    this.#views = views;
  }

  async getPage({ limit = PAGE_SIZE, cursor, filters = {} }: ClusterPageRequest): Promise<ClusterPage> {
    const { status, minTrackCount = 0 } = filters;
    const meant = meantBy(filters);
    // The cursor narrows only this condition. The total below is counted without it, so it stands
    // for the whole list and not for what is left of it.
    const listed = allOf(
      withOpenPair(status ? [status] : ['pending', 'hidden']),
      withTracks(minTrackCount),
      meant ?? ALL_CLUSTERS,
      cursor ? after(decodeCursor(cursor)) : ALL_CLUSTERS,
    );
    const [found, total] = await Promise.all([
      this.#worker.query<StoredCluster>(
        `SELECT * FROM duplicate_clusters c WHERE ${listed.sql} ORDER BY ${PLACE} LIMIT ?`,
        [...listed.params, limit + 1],
      ),
      this.#count(meant ?? counted(filters)),
    ]);
    // With a limit of 50 the query asks for 51 rows. If 51 come, there is a next page, and the
    // extra row, which only shows this, is cut off here.
    const page = found.slice(0, limit);
    const hasMore = found.length > limit;
    // Undefined when nothing was found; the cursor is then null.
    const last = page.at(-1);
    return {
      clusters: await this.#views.build(page, { withHiddenDate: status === 'hidden' }),
      nextCursor: hasMore && last ? encodeCursor(last.id) : null,
      hasMore,
      total,
      page: { count: page.length, limit },
    };
  }

  async getFilterMetadata({
    genre,
    search,
  }: Pick<ClusterFilters, 'genre' | 'search'> = {}): Promise<ClusterFilterMetadata> {
    const meant = meantBy({ genre, search }) ?? ALL_CLUSTERS;
    const searched = meantBy({ search }) ?? ALL_CLUSTERS;
    // The genres follow the search but not the chosen genre, so the others stay on offer, and the
    // confidences follow neither. For the bytes, the smallest file of each cluster counts once per
    // open status: files of 30, 10 and 20 MB add 10 MB.
    const [pending, hidden, totalCount, reclaimable, confidences, genres] = await Promise.all([
      this.#count(allOf(withOpenPair(['pending']), meant)),
      this.#count(allOf(withOpenPair(['hidden']), meant)),
      this.#count(meant),
      this.#worker.query<{ status: DuplicateGroupStatus; bytes: number }>(
        `SELECT status, total(smallest) AS bytes FROM (
          SELECT status, min(t.tags ->> 'fileSize') AS smallest
          FROM duplicate_clusters c JOIN duplicate_groups g ON g.clusterId = c.id
          JOIN tracks t ON t.id IN (track1Id, track2Id)
          WHERE ${IS_OPEN} AND ${meant.sql} GROUP BY c.id, status
        ) GROUP BY status`,
        meant.params,
      ),
      this.#worker.query<{ confidence: DuplicateConfidence; count: number }>(
        'SELECT confidence, count(*) AS count FROM duplicate_clusters GROUP BY confidence',
      ),
      this.#worker.query<Record<keyof TaggedClusters, string>>(
        `SELECT value AS genre, json_group_array(DISTINCT c.id) AS clusterIds
        FROM duplicate_clusters c JOIN duplicate_groups g ON g.clusterId = c.id
        JOIN tracks t ON t.id IN (track1Id, track2Id) JOIN json_each(t.tags, '$.genre')
        WHERE g.status <> 'stale' AND ${searched.sql} GROUP BY value`,
        searched.params,
      ),
    ]);
    // A confidence or status without rows has no key in its object, while pending and hidden are
    // there even at 0. SQLite gives the grouped ids as JSON text, hence the parsing.
    return {
      statusCounts: { pending, hidden },
      confidenceCounts: Object.fromEntries(confidences.map(({ confidence, count }) => [confidence, count])),
      genres: countGenres(genres.map(({ genre, clusterIds }) => ({ genre, clusterIds: JSON.parse(clusterIds) }))),
      totalCount,
      reclaimableBytes: Object.fromEntries(reclaimable.map(({ status, bytes }) => [status, bytes])),
    };
  }

  /**
   * The alias c must stay, since conditions such as "c.confidence = ?" name the table by it.
   */
  async #count({ sql, params }: Condition): Promise<number> {
    const [row] = await this.#worker.query<{ count: number }>(
      `SELECT count(*) AS count FROM duplicate_clusters c WHERE ${sql}`,
      params,
    );
    return row?.count ?? 0;
  }
}

/** What the total of a list counts when nobody searches. */
function counted({ status, confidence, minTrackCount = 0 }: ClusterFilters): Condition {
  return allOf(
    status ? withOpenPair([status]) : ALL_CLUSTERS,
    withTracks(minTrackCount),
    confidence ? { sql: 'c.confidence = ?', params: [confidence] } : ALL_CLUSTERS,
  );
}

/** Nothing comes after a cluster that is no more: the window asks anew after each scan. */
function after(clusterId: number): Condition {
  // SQLite compares the two rows from left to right, in the order that the list is sorted by.
  // After (1, -0.97, 12) come (1, -0.97, 15) and (1, -0.9, 3), but not (1, -0.98, 20). A change of
  // PLACE thus changes sorting and paging together.
  return { sql: `(${PLACE}) > (SELECT ${PLACE} FROM duplicate_clusters WHERE id = ?)`, params: [clusterId] };
}

/**
 * The id alone is enough, as the place is looked up anew: 12 becomes "MTI=".
 */
function encodeCursor(clusterId: number): string {
  return Buffer.from(String(clusterId)).toString('base64');
}

function decodeCursor(cursor: string): number {
  return Number(Buffer.from(cursor, 'base64').toString());
}
