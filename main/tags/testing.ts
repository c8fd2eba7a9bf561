import type { DataSource, SqlValue } from '../database/data-source';
import { readTrackFile } from '../library/tags/file-reading';
import { TrackRepository } from '../library/tracks/track-repository';
import { Drives } from '../library/volumes/drives';
import { VolumeRepository } from '../library/volumes/volume-repository';
import { TagEditingServices } from './tag-editing-services';

/** Tag editing on a test's library, with no drive but that of the system and without threads. */
export function openTestTagEditing(db: DataSource, propagation: object = { propagator: { propagateBatch() {} } }) {
  const tracks = new TrackRepository(db);
  const log = { debug() {}, warn() {} };
  const tagReaders = { read: (file: Parameters<typeof readTrackFile>[0]) => readTrackFile(file, log) };
  const volumes = { drives: new Drives(new VolumeRepository(db), async () => []) };
  const worker = { query: async <Row>(sql: string, params?: SqlValue[]) => db.query<Row>(sql, params) };
  const collaborators = { library: { tracks, tagReaders, volumes }, dj: { propagation: propagation as never }, worker };
  return { tracks, services: new TagEditingServices({ ...collaborators, pauseMs: 0 }, db) };
}
