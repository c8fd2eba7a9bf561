import type { DataSource } from '../../database/data-source';
import type { DjAppConfig } from '../../database/tables/dj-programs';
import { logger } from '../../logger';
import type { DjLoopMarker, SeratoMarkersData } from '../markers';

/** What was found of Serato in the file of one track. */
export interface TrackMarkers {
  trackId: number;
  markers?: SeratoMarkersData;
  beatGrid?: { firstBeat: number; bpm: number };
}

const SERATO_CONFIG: DjAppConfig = { maxCuePoints: 8, maxLoops: 8, supportsTrackColor: true, supportsBpmLock: true };

/** Takes the markers of these files into the library, all or none. A file's cue points and loops replace the stored ones. */
export function commitSeratoMarkers(db: DataSource, entries: TrackMarkers[]): void {
  const count = { updated: 0, cuePoints: 0, loops: 0 };
  try {
    db.transaction(() => {
      const appId = getOrCreateSeratoApp(db);
      const now = new Date();
      const ids = entries.map(({ trackId }) => trackId);
      count.updated = findTracks(db, ids, 'true').length;
      for (const { trackId, markers, beatGrid } of entries) {
        // A track can leave the library while its file is being read.
        if (db.query('SELECT id FROM tracks WHERE id = ?', [trackId]).length === 0) continue;
        const dataId = saveTrackData(db, [trackId, appId, now]);
        if (beatGrid) {
          const grid = 'UPDATE dj_track_data SET beatgridFirstBeat = ?, beatgridBpm = ? WHERE id = ?';
          db.run(grid, [beatGrid.firstBeat, beatGrid.bpm, dataId]);
        }
        if (!markers) continue;
        saveMarkers(db, dataId, markers);
        count.cuePoints += markers.cuePoints.length;
        count.loops += markers.loops.length;
      }
    });
    const tracks = `${entries.length} tracks (${count.updated} updated)`;
    const markers = `${count.cuePoints} cue points, ${count.loops} loops`;
    logger.info(`[MetadataScanner] Committed Serato markers: ${tracks}, ${markers}`);
  } catch (error) {
    logger.error('[MetadataScanner] Failed to commit Serato markers:', error);
  }
}

/** Which of these tracks have markers that were changed in the library since they were taken from the file. */
export function findEditedTracks(db: DataSource, trackIds: number[]): Set<number> {
  // The second in between is no edit: older versions did not set both times at once.
  return new Set(findTracks(db, trackIds, 'unixepoch(updatedAt) > unixepoch(lastSyncedAt) + 1'));
}

function findTracks(db: DataSource, trackIds: number[], condition: string): number[] {
  const rows = db.query<{ trackId: number }>(
    `SELECT trackId FROM dj_track_data WHERE djAppId = (SELECT id FROM dj_apps WHERE slug = 'serato')
    AND trackId IN (SELECT value FROM json_each(?)) AND ${condition}`,
    [JSON.stringify(trackIds)],
  );
  return rows.map(({ trackId }) => trackId);
}

/** False for a track that Serato holds nothing for. */
export function setSeratoColor(db: DataSource, trackId: number, color: string | undefined): boolean {
  const { changes } = db.run(
    `UPDATE dj_track_data SET trackColor = ?, updatedAt = ?
    WHERE trackId = ? AND djAppId = (SELECT id FROM dj_apps WHERE slug = 'serato')`,
    [color ?? null, new Date(), trackId],
  );
  return changes > 0;
}

function getOrCreateSeratoApp(db: DataSource): number {
  const find = () => db.query<{ id: number }>("SELECT id FROM dj_apps WHERE slug = 'serato'")[0]?.id;
  const insert = "INSERT INTO dj_apps (slug, name, config) VALUES ('serato', 'Serato DJ', ?)";
  return find() ?? Number(db.run(insert, [JSON.stringify(SERATO_CONFIG)]).lastInsertRowid);
}

function saveTrackData(db: DataSource, [trackId, appId, now]: [trackId: number, appId: number, now: Date]): number {
  const [row] = db.query<{ id: number }>(
    `INSERT INTO dj_track_data (trackId, djAppId, lastSyncedAt, updatedAt) VALUES (?, ?, ?, ?)
    ON CONFLICT (trackId, djAppId) DO UPDATE SET lastSyncedAt = excluded.lastSyncedAt, updatedAt = excluded.updatedAt
    RETURNING id`,
    [trackId, appId, now, now],
  );
  if (!row) throw new Error(`No DJ data could be stored for track ${trackId}`);
  return row.id;
}

function saveMarkers(
  db: DataSource,
  dataId: number,
  { trackColor, bpmLock, cuePoints, loops }: SeratoMarkersData,
): void {
  db.run('UPDATE dj_track_data SET trackColor = ?, bpmLock = ? WHERE id = ?', [trackColor ?? null, bpmLock, dataId]);
  db.run('DELETE FROM dj_cue_points WHERE djTrackDataId = ?', [dataId]);
  const activeLoops = findActiveLoops(db, dataId);
  db.run('DELETE FROM dj_loops WHERE djTrackDataId = ?', [dataId]);
  // A damaged tag can name a slot twice; the later one counts.
  for (const { index, positionMs, color, name } of cuePoints) {
    db.run(
      'INSERT OR REPLACE INTO dj_cue_points (djTrackDataId, "index", positionMs, color, name) VALUES (?, ?, ?, ?, ?)',
      [dataId, index, positionMs, color, name ?? null],
    );
  }
  for (const loop of loops) {
    const { index, startMs, endMs, color, name, isLocked, isActive = activeLoops.has(placeOf(loop)) } = loop;
    db.run(
      `INSERT OR REPLACE INTO dj_loops (djTrackDataId, "index", startMs, endMs, color, name, isLocked, isActive)
      VALUES (?, ?, ?, ?, ?, ?, ?, ?)`,
      [dataId, index, startMs, endMs, color, name ?? null, isLocked, isActive],
    );
  }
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
