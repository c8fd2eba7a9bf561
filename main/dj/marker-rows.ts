/*
 * Reads and writes the cue point and loop rows that hang on one dj_track_data row, each found by
 * its slot index. One writer makes the stored set equal to the given one, the other fills only
 * free slots. Both take their values from the same two helpers, whose order must match the column
 * lists of the INSERT texts. No transaction is opened here, so a caller that needs all or nothing
 * has to open it.
 */
import type { DataSource, SqlValue } from '../database/data-source';
import type { DjCueMarker, DjLoopMarker } from './program-markers';

export interface Markers {
  cuePoints: DjCueMarker[];
  loops: DjLoopMarker[];
}

/**
 * Begins at INTO, so that either INSERT or INSERT OR IGNORE can stand before it.
 */
const CUE_POINT = 'INTO dj_cue_points (djTrackDataId, "index", positionMs, color, name) VALUES (?, ?, ?, ?, ?)';
const LOOP = `INTO dj_loops (djTrackDataId, "index", startMs, endMs, color, name, isLocked, isActive)
  VALUES (?, ?, ?, ?, ?, ?, ?, ?)`;
/**
 * SQLite accepts this conflict target only while a unique index covers exactly these two columns.
 */
const ON_TAKEN_SLOT = 'ON CONFLICT (djTrackDataId, "index") DO UPDATE SET';
const REPLACE_CUE_POINT = `INSERT ${CUE_POINT} ${ON_TAKEN_SLOT}
  positionMs = excluded.positionMs, color = excluded.color, name = excluded.name`;
const REPLACE_LOOP = `INSERT ${LOOP} ${ON_TAKEN_SLOT} startMs = excluded.startMs, endMs = excluded.endMs,
  color = excluded.color, name = excluded.name, isLocked = excluded.isLocked, isActive = excluded.isActive`;

export function findMarkers(db: DataSource, dataId: number): Markers {
  const find = <Row>(table: string) => db.query<Row>(`SELECT * FROM ${table} WHERE djTrackDataId = ?`, [dataId]);
  return {
    cuePoints: find<DjCueMarker>('dj_cue_points'),
    loops: find<DjLoopMarker>('dj_loops').map((loop) => {
      // SQLite hands booleans back as 0 or 1.
      return { ...loop, isLocked: Boolean(loop.isLocked), isActive: Boolean(loop.isActive) };
    }),
  };
}

/** The stored markers become these. A slot keeps its row, which the window may be about to change. */
export function replaceMarkers(db: DataSource, dataId: number, { cuePoints, loops }: Markers): void {
  // With slots 0, 1 and 4 stored and 0 and 2 given, 1 and 4 are deleted, 0 is updated and 2
  // inserted. An empty list deletes all of them.
  deleteOthers(db, 'dj_cue_points', dataId, cuePoints);
  for (const cuePoint of cuePoints) db.run(REPLACE_CUE_POINT, cuePointValues(dataId, cuePoint));
  deleteOthers(db, 'dj_loops', dataId, loops);
  for (const loop of loops) db.run(REPLACE_LOOP, loopValues(dataId, loop));
}

/** A slot keeps what it has. For new rows, this is much the faster way. */
export function addMissingMarkers(db: DataSource, dataId: number, { cuePoints, loops }: Markers): void {
  for (const cuePoint of cuePoints) db.run(`INSERT OR IGNORE ${CUE_POINT}`, cuePointValues(dataId, cuePoint));
  for (const loop of loops) db.run(`INSERT OR IGNORE ${LOOP}`, loopValues(dataId, loop));
}

function deleteOthers(db: DataSource, table: string, dataId: number, markers: { index: number }[]): void {
  const slots = JSON.stringify(markers.map(({ index }) => index));
  const sql = `DELETE FROM ${table} WHERE djTrackDataId = ? AND "index" NOT IN (SELECT value FROM json_each(?))`;
  db.run(sql, [dataId, slots]);
}

function cuePointValues(dataId: number, { index, positionMs, color, name }: DjCueMarker): SqlValue[] {
  return [dataId, index, positionMs, color, name ?? null];
}

function loopValues(dataId: number, loop: DjLoopMarker): SqlValue[] {
  const { index, startMs, endMs, color, name, isLocked, isActive = false } = loop;
  return [dataId, index, startMs, endMs, color, name ?? null, isLocked, isActive];
}
