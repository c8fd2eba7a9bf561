import type { DataSource, SqlValue } from '../database/data-source';
import type { SqlQueryRunner } from '../database/worker/database-worker-service';
import { readTrackFile } from '../library/tags/file-reading';
import { TrackRepository } from '../library/tracks/track-repository';
import { Drives } from '../library/volumes/drives';
import { VolumeRepository } from '../library/volumes/volume-repository';
import { TagEditingServices } from './tag-editing-services';

interface Replacements {
  propagation?: object;
  worker?: SqlQueryRunner;
}

/** Tag editing on a test's library, with no drive but that of the system, and without threads and DJ programs. */
export function openTestTagEditing(
  db: DataSource,
  {
    propagation = { propagator: { propagateBatch() {} } },
    worker = { query: async <Row>(sql: string, params?: SqlValue[]) => db.query<Row>(sql, params) },
  }: Replacements = {},
) {
  const tracks = new TrackRepository(db);
  const log = { debug() {}, warn() {} };
  const tagReaders = { read: (file: Parameters<typeof readTrackFile>[0]) => readTrackFile(file, log) };
  const volumes = { drives: new Drives(new VolumeRepository(db), async () => []) };
  const collaborators = { library: { tracks, tagReaders, volumes }, dj: { propagation: propagation as never }, worker };
  return { tracks, services: new TagEditingServices({ ...collaborators, pauseMs: 0 }, db) };
}
