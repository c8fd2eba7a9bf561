import type { DataSource } from '../../../database/data-source';
import { toStoredTime } from '../../../database/stored-time';
import { logger } from '../../../logger';
import { addMissingMarkers, findMarkers, type Markers, replaceMarkers } from '../../marker-rows';
import type { DjLoopMarker, SeratoMarkersData } from '../../program-markers';
import { programId } from '../../program-rows';

const NO_MARKERS: Markers = { cuePoints: [], loops: [] };

/** What was found of Serato in the file of one track. */
export interface TrackMarkers {
  trackId: number;
  /** When its reading began. */
  readAt: Date;
  markers?: SeratoMarkersData;
  beatGrid?: { firstBeat: number; bpm: number };
}

/** Takes the markers of these files into the library, all or none. A file's cue points and loops replace the stored ones. */
export function storeSeratoMarkers(db: DataSource, entries: TrackMarkers[]) {
  const count = { updated: 0, cuePoints: 0, loops: 0 };
  db.transaction(() => {
    const appId = programId(db, 'serato');
    const ids = entries.map(({ trackId }) => trackId);
    count.updated = findTracks(db, ids, 'true').length;
    const changed = findChangedSince(db, entries);
    for (const { trackId, readAt, markers, beatGrid } of entries) {
      // A track can leave the library while its file is being read.
      if (changed.has(trackId) || db.query('SELECT id FROM tracks WHERE id = ?', [trackId]).length === 0) continue;
      const dataId = saveTrackData(db, [trackId, appId, readAt]);
      if (beatGrid) {
        const grid = 'UPDATE dj_track_data SET beatgridFirstBeat = ?, beatgridBpm = ? WHERE id = ?';
        db.run(grid, [beatGrid.firstBeat, beatGrid.bpm, dataId]);
      }
      noteFileMarkers(db, dataId, markers ?? NO_MARKERS);
      if (!markers) continue;
      saveMarkers(db, dataId, markers);
      count.cuePoints += markers.cuePoints.length;
      count.loops += markers.loops.length;
    }
  });
  return count;
}

/** Stores the markers of a whole scan, which goes on when that fails. */
export function commitSeratoMarkers(db: DataSource, entries: TrackMarkers[]): void {
  try {
    const count = storeSeratoMarkers(db, entries);
    const tracks = `${entries.length} tracks (${count.updated} updated)`;
    const markers = `${count.cuePoints} cue points, ${count.loops} loops`;
    logger.info(`[MetadataScanner] Committed Serato markers: ${tracks}, ${markers}`);
  } catch (error) {
    logger.error('[MetadataScanner] Failed to commit Serato markers:', error);
  }
}

/** Which of these tracks have markers that were changed in the library since they were taken from the file. */
export function findEditedTracks(db: DataSource, trackIds: number[]): Set<number> {
  // Older versions only left the times apart, and a second in between was no edit.
  const isEdited = '(unwrittenSince IS NOT NULL OR unixepoch(updatedAt) > unixepoch(lastSyncedAt) + 1)';
  return new Set(findTracks(db, trackIds, isEdited));
}

/**
 * Which of these tracks were edited, written or read anew after their reading began. What that has found can be older
 * than what the library and the file have by now.
 */
export function findChangedSince(db: DataSource, readings: Pick<TrackMarkers, 'trackId' | 'readAt'>[]): Set<number> {
  const times = readings.map(({ trackId, readAt }) => [trackId, toStoredTime(readAt)]);
  // "CROSS" has the readings come first: by itself, SQLite would walk all of Serato's tracks for each group of them.
  const rows = db.query<{ trackId: number }>(
    `SELECT trackId FROM json_each(?) reading CROSS JOIN dj_track_data ON trackId = reading.value ->> 0
    WHERE djAppId = (SELECT id FROM dj_apps WHERE slug = 'serato')
      -- What was synced in the future was synced while the clock was wrong.
      AND (unwrittenSince >= reading.value ->> 1 OR lastSyncedAt > reading.value ->> 1 AND lastSyncedAt <= ?)`,
    [JSON.stringify(times), new Date()],
  );
  return new Set(rows.map(({ trackId }) => trackId));
}

/** Whether a track has markers that its file still lacks. Nothing that the file has may replace them. */
export function hasUnwrittenEdits(db: DataSource, trackId: number): boolean {
  return findTracks(db, [trackId], 'unwrittenSince IS NOT NULL').length > 0;
}

function findTracks(db: DataSource, trackIds: number[], condition: string): number[] {
  const rows = db.query<{ trackId: number }>(
    `SELECT trackId FROM dj_track_data WHERE djAppId = (SELECT id FROM dj_apps WHERE slug = 'serato')
    AND trackId IN (SELECT value FROM json_each(?)) AND ${condition}`,
    [JSON.stringify(trackIds)],
  );
  return rows.map(({ trackId }) => trackId);
}

/** Notes that the markers of a row were changed in the library, and not yet in the track's file. */
export function markEdited(db: DataSource, dataId: number): void {
  const now = new Date();
  db.run('UPDATE dj_track_data SET updatedAt = ?, unwrittenSince = ? WHERE id = ?', [now, now, dataId]);
}

/** Notes that the track's file has the markers of a row. */
export function markWritten(db: DataSource, dataId: number): void {
  const now = new Date();
  const sql = 'UPDATE dj_track_data SET lastSyncedAt = ?, updatedAt = ?, unwrittenSince = NULL WHERE id = ?';
  db.run(sql, [now, now, dataId]);
}

/** Notes which markers a file has, so that those which others put there later can be told. */
export function noteFileMarkers(db: DataSource, dataId: number, markers: Markers): void {
  db.run('UPDATE dj_track_data SET sourceHash = ? WHERE id = ?', [placesOf(markers), dataId]);
}

/** Compares the markers that a track's file has now with those that it had when it was last read or written. */
export function compareFileMarkers(
  db: DataSource,
  trackId: number,
  markers: Markers = NO_MARKERS,
): 'same' | 'other' | 'unknown' {
  const [row] = db.query<{ id: number; sourceHash: string | null; lastSyncedAt: string | null }>(
    `SELECT id, sourceHash, lastSyncedAt FROM dj_track_data
    WHERE trackId = ? AND djAppId = (SELECT id FROM dj_apps WHERE slug = 'serato')`,
    [trackId],
  );
  const places = placesOf(markers);
  if (typeof row?.sourceHash !== 'string') {
    // Its first markers were set here while it was away, and nobody has put any into it.
    return row?.lastSyncedAt === null && places === placesOf(NO_MARKERS) ? 'same' : 'unknown';
  }
  // The application can have ended between writing a file and noting it.
  return places === row.sourceHash || places === placesOf(findMarkers(db, row.id)) ? 'same' : 'other';
}

/** Names and colours are left out: not every format gives them back as they were written. */
function placesOf({ cuePoints, loops }: Markers): string {
  const cues = cuePoints.map(({ index, positionMs }) => [index, positionMs].join());
  return JSON.stringify([cues.sort(), loops.map(placeOf).sort()]);
}

/** False for a track that Serato holds nothing for. */
export function setSeratoColor(db: DataSource, trackId: number, color: string | undefined): boolean {
  const now = new Date();
  const { changes } = db.run(
    `UPDATE dj_track_data SET trackColor = ?, updatedAt = ?, unwrittenSince = ?
    WHERE trackId = ? AND djAppId = (SELECT id FROM dj_apps WHERE slug = 'serato')`,
    [color ?? null, now, now, trackId],
  );
  return changes > 0;
}

function saveTrackData(
  db: DataSource,
  [trackId, appId, readAt]: [trackId: number, appId: number, readAt: Date],
): number {
  const [row] = db.query<{ id: number }>(
    `INSERT INTO dj_track_data (trackId, djAppId, lastSyncedAt, updatedAt) VALUES (?, ?, ?, ?)
    ON CONFLICT (trackId, djAppId) DO UPDATE SET
      lastSyncedAt = excluded.lastSyncedAt, updatedAt = excluded.updatedAt, unwrittenSince = NULL
    RETURNING id`,
    [trackId, appId, readAt, readAt],
  );
  if (!row) throw new Error(`No DJ data could be stored for track ${trackId}`);
  return row.id;
}

function saveMarkers(db: DataSource, dataId: number, markers: SeratoMarkersData): void {
  const { trackColor, bpmLock, cuePoints } = markers;
  db.run('UPDATE dj_track_data SET trackColor = ?, bpmLock = ? WHERE id = ?', [trackColor ?? null, bpmLock, dataId]);
  const activeLoops = findActiveLoops(db, dataId);
  const loops = markers.loops.map((loop) => ({ ...loop, isActive: loop.isActive ?? activeLoops.has(placeOf(loop)) }));
  replaceMarkers(db, dataId, { cuePoints, loops });
}

/** What the library has in a slot, and its colour, stay. */
export function addFileMarkers(db: DataSource, dataId: number, markers: SeratoMarkersData): void {
  db.transaction(() => {
    const values = [markers.trackColor ?? null, markers.bpmLock, dataId];
    db.run('UPDATE dj_track_data SET trackColor = coalesce(trackColor, ?), bpmLock = ? WHERE id = ?', values);
    addMissingMarkers(db, dataId, markers);
  });
}

/** Which loop is switched on is kept in the library alone. It stays so while the loop keeps its slot and its bounds. */
function findActiveLoops(db: DataSource, dataId: number): Set<string> {
  const sql = 'SELECT "index", startMs, endMs FROM dj_loops WHERE djTrackDataId = ? AND isActive';
  return new Set(db.query<LoopPlace>(sql, [dataId]).map(placeOf));
}

type LoopPlace = Pick<DjLoopMarker, 'index' | 'startMs' | 'endMs'>;

function placeOf({ index, startMs, endMs }: LoopPlace): string {
  return [index, startMs, endMs].join();
}
