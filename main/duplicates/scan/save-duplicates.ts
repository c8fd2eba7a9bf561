import { inArray } from 'drizzle-orm';
import type { DuplicateGroup, DuplicateScanProgress, PairTrackMetadata } from '../../../common/duplicates';
import type { DataSource, SqlValue } from '../../database/data-source';
import { ShortWrites } from '../../database/short-writes';
import { duplicateGroups } from '../../database/tables/duplicates';
import { explainScores } from '../../matching/compare-tracks';
import type { TrackPair } from '../../matching/potential-duplicates';
import type { ScannedTrack } from './candidate-clusters';
import { clusterDuplicates, type LinkedPair, type TrackCluster } from './cluster-duplicates';

type FoundPair = TrackPair<ScannedTrack>;
type SaveReport = (progress: Pick<DuplicateScanProgress, 'progress' | 'duplicatesFound' | 'message'>) => void;

interface SavedPair extends LinkedPair {
  /** The id of its row, when it has one. */
  id: number | undefined;
  /** Nothing for a pair that an earlier scan has found and the user has decided on. */
  found: FoundPair | undefined;
}

/** What a scan puts into the row of a pair. */
const COLUMNS: { [Column in keyof DuplicateGroup]?: (pair: FoundPair) => SqlValue | undefined } = {
  track1Path: ({ track1 }) => track1.filePath,
  track1Metadata: ({ track1 }) => JSON.stringify(toMetadata(track1)),
  track1Id: ({ track1 }) => track1.id,
  track2Path: ({ track2 }) => track2.filePath,
  track2Metadata: ({ track2 }) => JSON.stringify(toMetadata(track2)),
  track2Id: ({ track2 }) => track2.id,
  confidence: ({ score }) => score.confidence,
  confidenceScore: ({ score }) => score.overall,
  duplicateType: ({ score }) => score.duplicateType,
  reasoning: ({ track1, track2, score }) => JSON.stringify(explainScores(track1, track2, score)),
  artistScore: ({ score }) => score.artistScore,
  titleScore: ({ score }) => score.titleScore,
  bpmScore: ({ score }) => score.bpmScore,
  fingerprintScore: ({ score }) => score.fingerprintScore,
};
const NAMES = ['scanId', 'clusterId', ...Object.keys(COLUMNS)];
/** The library can have lost a track since the scan has read it. */
const PLACES = NAMES.map((name) => (/^track.Id$/.test(name) ? '(SELECT id FROM tracks WHERE id = ?)' : '?'));

const INSERT_PAIR = `INSERT INTO duplicate_groups (${NAMES}) VALUES (${PLACES})`;
/** What the user has decided stays, also what was decided since the scan began. */
const UPDATE_PAIR = `UPDATE duplicate_groups SET (${NAMES}) = (${PLACES}), status = iif(status = 'stale', 'pending', status)
  WHERE id = ?`;
const MOVE_PAIR = 'UPDATE duplicate_groups SET scanId = ?, clusterId = ? WHERE id = ?';
const INSERT_CLUSTER = `INSERT INTO duplicate_clusters (scanId, confidence, avgConfidenceScore, trackCount,
  representativeArtist, representativeTitle, representativeBpm) VALUES (?, ?, ?, ?, ?, ?, ?)`;

const REPORT_EVERY = 200;

/**
 * Puts what a scan has found in the place of what the last one had. At every moment each pair that the user has to look
 * at is in a cluster, an old or a new one, so that nothing is missing from the list when the process ends in between.
 */
export class ScanRecorder {
  readonly #db: DataSource;
  readonly #scanId: number;
  readonly #writes: ShortWrites;

  constructor(db: DataSource, scanId: number) {
    this.#db = db;
    this.#scanId = scanId;
    this.#writes = new ShortWrites(db);
  }

  /** Yields the number of clusters. */
  async save(found: FoundPair[], report: SaveReport): Promise<number> {
    await this.#markStale();
    await this.#removeOldScans();
    const clusters = clusterDuplicates(this.#withSettledPairs(found));
    let last: TrackCluster<SavedPair> | undefined;
    let clusterId = 0;
    let duplicatesFound = 0;
    await this.#writes.writeAll(eachPair(clusters), ({ cluster, pair }) => {
      if (cluster !== last) clusterId = this.#saveCluster(cluster);
      last = cluster;
      this.#savePair(pair, clusterId);
      if (!pair.found) return;
      duplicatesFound += 1;
      if (duplicatesFound % REPORT_EVERY === 0 || duplicatesFound === found.length)
        report(savingProgress(duplicatesFound, found.length));
    });
    await this.#deleteAll('duplicate_clusters', `scanId <> ${this.#scanId}`);
    return clusters.length;
  }

  /** Pairs that lack one of their files. */
  async #markStale(): Promise<void> {
    const isThere = (path: string) => `EXISTS (SELECT 1 FROM tracks WHERE filePath = ${path} AND isMissing = 0)`;
    const areThere = `${isThere('track1Path')} AND ${isThere('track2Path')}`;
    const ids = this.#findIds('duplicate_groups', `status = 'pending' AND NOT (${areThere})`);
    await this.#writes.writeAll(ids, (id) =>
      this.#db.run("UPDATE duplicate_groups SET status = 'stale' WHERE id = ?", [id]),
    );
  }

  /** Scans whose pairs are all stale. */
  async #removeOldScans(): Promise<void> {
    const live = "SELECT scanId FROM duplicate_groups WHERE status <> 'stale'";
    const old = `id <> ${this.#scanId} AND id NOT IN (${live})`;
    // Pairs would go with their scan, all at once.
    await this.#deleteAll('duplicate_groups', `scanId IN (SELECT id FROM duplicate_scans WHERE ${old})`);
    await this.#deleteAll('duplicate_scans', old);
  }

  /** Pairs that the user has decided on stay with the tracks that they hang together with. */
  #withSettledPairs(found: FoundPair[]): SavedPair[] {
    const ids = this.#findRows(found);
    const pairs: SavedPair[] = found.map((pair) => {
      const { track1, track2, score } = pair;
      return {
        id: ids.get(idKey(track1.id, track2.id)),
        found: pair,
        track1Path: track1.filePath,
        track1Metadata: track1,
        track2Path: track2.filePath,
        track2Metadata: track2,
        confidence: score.confidence,
        confidenceScore: score.overall,
      };
    });
    const foundIds = new Set(pairs.map(({ id }) => id));
    const settled = this.#db.orm
      .select()
      .from(duplicateGroups)
      .where(inArray(duplicateGroups.status, ['hidden', 'resolved']))
      .all();
    return [...pairs, ...settled.filter(({ id }) => !foundIds.has(id)).map((pair) => ({ ...pair, found: undefined }))];
  }

  /** The rows that found pairs have already. Among a library's many pairs, the paths themselves would take too much room. */
  #findRows(found: FoundPair[]): Map<string, number> {
    const trackIds = new Map<string, number>();
    for (const track of found.flatMap(({ track1, track2 }) => [track1, track2])) trackIds.set(track.filePath, track.id);
    const rows = this.#db.handle.prepare<unknown[], Pick<DuplicateGroup, 'id' | 'track1Path' | 'track2Path'>>(
      'SELECT id, track1Path, track2Path FROM duplicate_groups',
    );
    const ids = new Map<string, number>();
    for (const { id, track1Path, track2Path } of rows.iterate())
      ids.set(idKey(trackIds.get(track1Path), trackIds.get(track2Path)), id);
    return ids;
  }

  #saveCluster({ paths, metadata, confidence, pairs }: TrackCluster<SavedPair>): number {
    const average = pairs.reduce((sum, { confidenceScore }) => sum + confidenceScore, 0) / pairs.length;
    const { artist = null, title = null, bpm = null } = metadata;
    const values = [this.#scanId, confidence, average, paths.length, artist, title, bpm];
    return Number(this.#db.run(INSERT_CLUSTER, values).lastInsertRowid);
  }

  #savePair({ id, found }: SavedPair, clusterId: number): void {
    const place = [this.#scanId, clusterId];
    if (!found) {
      this.#db.run(MOVE_PAIR, [...place, id ?? null]);
      return;
    }
    const values = [...place, ...Object.values(COLUMNS).map((toValue) => toValue(found) ?? null)];
    if (id === undefined) this.#db.run(INSERT_PAIR, values);
    else this.#db.run(UPDATE_PAIR, [...values, id]);
  }

  async #deleteAll(table: string, condition: string): Promise<void> {
    await this.#writes.writeAll(this.#findIds(table, condition), (id) =>
      this.#db.run(`DELETE FROM ${table} WHERE id = ?`, [id]),
    );
  }

  #findIds(table: string, condition: string): number[] {
    return this.#db.query<{ id: number }>(`SELECT id FROM ${table} WHERE ${condition}`).map(({ id }) => id);
  }
}

function* eachPair(clusters: TrackCluster<SavedPair>[]) {
  for (const cluster of clusters) for (const pair of cluster.pairs) yield { cluster, pair };
}

/** Stands for two tracks. Of a track that no pair was found with there is no id. */
const idKey = (one: number | undefined, other: number | undefined) => `${one} ${other}`;

function toMetadata({ artist, title, bpm, duration, fileSize }: ScannedTrack): PairTrackMetadata {
  return { artist, title, bpm, duration, fileSize };
}

function savingProgress(saved: number, total: number) {
  const share = saved / total;
  const message = `Saving results... ${Math.floor(share * 100)}%`;
  return { progress: 92 + Math.floor(share * 5), duplicatesFound: saved, message };
}
