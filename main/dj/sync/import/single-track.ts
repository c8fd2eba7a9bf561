/*
 * Imports one track's markers from a program's library, which is read only when the track has no
 * stored import or the file's time differs from the noted one. An exception on the way is logged
 * and becomes a result without success, so callers need not catch it.
 */
import { logger } from '../../../logger';
import { programId } from '../../program-rows';
import type { DjAppSingleTrackResult, ProgramLocation } from '../program-sync';
import { getFileMtime, ImportedFiles } from './imported-files';
import { findTrack } from './program-tracks';
import type { SyncLibrary } from './sync-library';
import { type ProgramTrack, TrackDataImport } from './track-data-import';

const NOTHING: DjAppSingleTrackResult = { cuePoints: 0, loops: 0, success: false };

/** Brings in what VirtualDJ or djay Pro holds for one track. */
export async function syncSingleTrack(
  library: SyncLibrary,
  location: ProgramLocation,
  { trackId, filePath }: { trackId: number; filePath: string },
  readTracks: () => Promise<ProgramTrack[]>,
): Promise<DjAppSingleTrackResult> {
  const { db } = library;
  try {
    const program = programId(db, location.slug);
    const modifiedAt = await getFileMtime(location.path);
    if (!modifiedAt) return NOTHING;
    const sql = 'SELECT 1 FROM dj_track_data WHERE trackId = ? AND djAppId = ? AND sourceHash IS NOT NULL';
    const isImported = db.query(sql, [trackId, program]).length > 0;
    // A file whose time was never noted counts as changed, so it is read even for a track that has
    // a stored import.
    const isRead = !new ImportedFiles(db, program, 'database').isChanged(location.path, modifiedAt);
    // A big library takes seconds to read.
    if (isImported && isRead) return { ...NOTHING, success: true };

    const track = findTrack(await readTracks(), filePath);
    if (!track) return NOTHING;
    const imported = await new TrackDataImport(library, location, program).importTrackData(new Map([[trackId, track]]));
    const { cuePoints, loops, errors } = imported;
    for (const error of errors) logger.warn(error);
    logger.debug(`${location.slug} single track sync: ${cuePoints} cue points, ${loops} loops for track ${trackId}`);
    // One error beside 2 cue points still is a success, one error with nothing imported is not,
    // and an entry without markers or errors is.
    return { cuePoints, loops, success: errors.length === 0 || cuePoints + loops > 0 };
  } catch (error) {
    logger.error(`${location.slug} single track sync failed for ${filePath}:`, error);
    return NOTHING;
  }
}
