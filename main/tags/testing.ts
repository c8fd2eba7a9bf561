/*
 * Wires tag editing around a test's own data source, so that it runs on the test's thread. The
 * repositories, the hand-over and the services share one `db`, while crates, detector and log are
 * stubs that succeed, find nothing or stay silent. A test may pass its own propagator or worker;
 * by default the first reports no errors and the second queries `db` directly.
 */
import { JsonList } from '../../platform/desktop-shell';
import type { DataSource, SqlValue } from '../database/data-source';
import type { DatabaseWorkerService } from '../database/worker/database-worker-service';
import { DjHandOver } from '../dj/hand-over/dj-hand-over';
import type { DjDatabasePropagator } from '../dj/propagation/dj-database-propagator';
import { readTrackFile } from '../library/tags/file-reading';
import { TrackRepository } from '../library/tracks/track-repository';
import { Drives } from '../library/volumes/drives';
import { VolumeRepository } from '../library/volumes/volume-repository';
import { TagEditingServices } from './tag-editing-services';

type Worker = Pick<DatabaseWorkerService, 'query' | 'queryJson'>;

interface Replacements {
  propagation?: { propagator: Pick<DjDatabasePropagator, 'propagateBatch'> };
  worker?: Worker;
}

/**
 * An empty map of errors, made anew on each call, tells that no file failed to propagate.
 */
const NO_PROGRAMS = { propagator: { propagateBatch: async () => new Map<string, Error>() } };

/** Tag editing on a test's library, with no drive but that of the system, and without threads and DJ programs. */
export function openTestTagEditing(
  db: DataSource,
  { propagation = NO_PROGRAMS, worker = onThisThread(db) }: Replacements = {},
) {
  const tracks = new TrackRepository(db);
  const log = { debug() {}, warn() {} };
  const tagReaders = { read: (file: Parameters<typeof readTrackFile>[0]) => readTrackFile(file, log) };
  const volumes = { drives: new Drives(new VolumeRepository(db), async () => []) };
  const { propagator } = propagation;
  const crates = { finishReplacement: async () => true };
  const detector = { getRunningApps: async () => [] };
  const handOver = new DjHandOver({ propagator, crates, detector, drives: volumes.drives }, db);
  const dj = { propagation: propagation as never, handOver };
  const collaborators = { library: { tracks, tagReaders, volumes }, dj, worker };
  return { tracks, services: new TagEditingServices({ ...collaborators, pauseMs: 0 }, db) };
}

export function onThisThread(db: DataSource): Worker {
  return {
    query: async <Row>(sql: string, params?: SqlValue[]) => db.query<Row>(sql, params),
    queryJson: async (sql, ...paramSets) => {
      // Rows of all parameter sets follow one another in order, and only the first column of each
      // is kept. Without a set no query runs.
      const records = paramSets.flatMap((params) => db.query<object>(sql, params)).map((row) => Object.values(row)[0]);
      // The column must hold JSON already, as the values are only joined by commas: {"a":1} and
      // {"a":2} become [{"a":1},{"a":2}].
      return new JsonList([Buffer.from(`[${records}]`)]);
    },
  };
}
