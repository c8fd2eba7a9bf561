import { messageOf } from '../../../../common/failures';
import { isWithin } from '../../../files/paths';
import { addMissingMarkers, findMarkers, type Markers, replaceMarkers } from '../../marker-rows';
import type { ProgramLocation } from '../program-sync';
import { fromStoredMarkers, isOlderHashOf, mergeMarkers, toStoredMarkers, withoutHidden } from './merge-markers';
import type { SyncLibrary } from './sync-library';
import type { DjTrackMatcher } from './track-matcher';

/** What VirtualDJ or djay Pro holds for one file. */
export interface ProgramTrack extends Markers {
  filePath: string;
  /** One that is left out says nothing: the library keeps the one it has. */
  color?: string;
}

interface TrackDataResult {
  cuePoints: number;
  loops: number;
  errors: string[];
}

interface StoredData {
  id: number;
  trackId: number;
  trackColor: string | null;
  /** The file of the program's entry that the markers came from. */
  sourceFilePath: string | null;
  /** The program's markers at the last import. */
  sourceHash: string | null;
  lastSyncedAt: string | null;
}

interface Change {
  trackId: number;
  track: ProgramTrack;
  /** Its markers as they are kept. */
  sourceHash: string;
  stored?: StoredData;
  /** The program knows the file by its own path now. */
  isFound: boolean;
}

const TRACKS_BETWEEN_REPORTS = 50;

/**
 * Brings cue points, loops and colours into the library. Of the markers of a track, only those are replaced that the
 * program has changed since the last import and that nobody has changed here.
 */
export class TrackDataImport {
  readonly #library: SyncLibrary;
  readonly #location: ProgramLocation;
  readonly #programId: number;

  constructor(library: SyncLibrary, location: ProgramLocation, programId: number) {
    this.#library = library;
    this.#location = location;
    this.#programId = programId;
  }

  /** The tracks by the id of the library's. */
  async importTrackData(
    tracks: ReadonlyMap<number, ProgramTrack>,
    onProgress?: (done: number, total: number, path: string) => void,
  ): Promise<TrackDataResult> {
    const result: TrackDataResult = { cuePoints: 0, loops: 0, errors: [] };
    const changes = this.#findChanges(tracks, await this.#library.matcher);
    let done = tracks.size - changes.length;
    await this.#library.write(changes, (change) => {
      const { filePath } = change.track;
      try {
        const { cuePoints, loops } = this.#save(change, result.errors);
        result.cuePoints += cuePoints;
        result.loops += loops;
      } catch (error) {
        // The track has left the library meanwhile: nothing was written for it.
        result.errors.push(`Error importing track data for ${filePath}: ${messageOf(error)}`);
      }
      done += 1;
      if (done % TRACKS_BETWEEN_REPORTS === 0) onProgress?.(done, tracks.size, filePath);
    });
    return result;
  }

  #findChanges(tracks: ReadonlyMap<number, ProgramTrack>, matcher: Pick<DjTrackMatcher, 'findTrackAt'>): Change[] {
    const rows = this.#library.db.query<StoredData>(
      'SELECT id, trackId, trackColor, sourceFilePath, sourceHash, lastSyncedAt FROM dj_track_data WHERE djAppId = ?',
      [this.#programId],
    );
    const storedRows = new Map(rows.map((row) => [row.trackId, row]));
    const changes: Change[] = [];
    const foreign = this.#findForeign([...tracks.keys()]);
    for (const [trackId, track] of tracks) {
      const stored = storedRows.get(trackId);
      const isExact = matcher.findTrackAt(track.filePath) === trackId;
      const wasExact = matcher.findTrackAt(stored?.sourceFilePath ?? '') === trackId;
      // The library of the drive that has the file can be away by now. What it said still holds.
      if (stored && (foreign.has(trackId) || (wasExact && !isExact))) continue;
      const change = { trackId, track, stored, sourceHash: toStoredMarkers(track), isFound: isExact && !wasExact };
      if (!change.stored || change.isFound || hasNewMarkers(change) || hasNewColor(change)) changes.push(change);
    }
    return changes;
  }

  /**
   * Finds the tracks that another library is there for. VirtualDJ keeps what it knows of a file on the drive of that file,
   * and an entry elsewhere is often left from before the file was moved. It only counts while nothing else is known.
   */
  #findForeign(trackIds: number[]): Set<number> {
    const driveOf = (location: ProgramLocation) => ('volumePath' in location ? location.volumePath : undefined);
    const drives = this.#library.locationsOf(this.#location.slug).flatMap((location) => driveOf(location) ?? []);
    if (drives.length === 0) return new Set();
    const own = driveOf(this.#location);
    const rows = this.#library.db.query<{ id: number; filePath: string }>(
      'SELECT id, filePath FROM tracks WHERE id IN (SELECT value FROM json_each(?))',
      [JSON.stringify(trackIds)],
    );
    const isForeign = (path: string) => (own ? !isWithin(own, path) : drives.some((drive) => isWithin(drive, path)));
    return new Set(rows.filter(({ filePath }) => isForeign(filePath)).map(({ id }) => id));
  }

  #save(change: Change, errors: string[]): { cuePoints: number; loops: number } {
    const { track, stored } = change;
    const { db } = this.#library;
    const dataId = stored ? this.#updateRow(change, stored.id) : this.#insertRow(change);
    if (stored && (!hasNewMarkers(change) || isOlderHashOf(stored.sourceHash ?? '', change.sourceHash)))
      return { cuePoints: 0, loops: 0 };
    const markers = firstOfSlots(track);
    if (stored) {
      const before = markersBefore(stored);
      const merged = mergeMarkers(findMarkers(db, dataId), markers, before);
      replaceMarkers(db, dataId, merged);
      const seen = toStoredMarkers(withoutHidden(track, merged, before));
      db.run('UPDATE dj_track_data SET sourceHash = ? WHERE id = ?', [seen, dataId]);
    } else addMissingMarkers(db, dataId, markers);
    const count = { cuePoints: markers.cuePoints.length, loops: markers.loops.length };
    const left = track.cuePoints.length + track.loops.length - count.cuePoints - count.loops;
    const reason = `${left} of its markers have a number that another one has, and were left out`;
    if (left > 0) errors.push(`Error importing track data for ${track.filePath}: ${reason}`);
    return count;
  }

  #insertRow({ trackId, track, sourceHash }: Change): number {
    const now = new Date();
    const { lastInsertRowid } = this.#library.db.run(
      `INSERT INTO dj_track_data (trackId, djAppId, sourceFilePath, trackColor, lastSyncedAt, updatedAt, sourceHash)
      VALUES (?, ?, ?, ?, ?, ?, ?)`,
      [trackId, this.#programId, track.filePath, track.color ?? null, now, now, sourceHash],
    );
    return Number(lastInsertRowid);
  }

  #updateRow({ track, sourceHash }: Change, id: number): number {
    const now = new Date();
    this.#library.db.run(
      `UPDATE dj_track_data SET trackColor = coalesce(?, trackColor), bpmLock = 0, lastSyncedAt = ?, updatedAt = ?,
        sourceFilePath = ?, sourceHash = ? WHERE id = ?`,
      [track.color ?? null, now, now, track.filePath, sourceHash, id],
    );
    return id;
  }
}

function hasNewMarkers({ stored, sourceHash }: Change): boolean {
  return stored?.sourceHash !== sourceHash;
}

/** What the program held at the last import, as far as that is known. */
function markersBefore({ sourceHash, lastSyncedAt }: StoredData): Markers | undefined {
  // A row that was never synced holds only what was set here.
  const before = fromStoredMarkers(sourceHash ?? (lastSyncedAt ? 'unknown' : ''));
  return before && firstOfSlots(before);
}

function hasNewColor({ stored, track }: Change): boolean {
  return track.color !== undefined && track.color !== stored?.trackColor;
}

function firstOfSlots({ cuePoints, loops }: Markers): Markers {
  const firstOf = <Marker extends { index: number }>(markers: Marker[]) => {
    const slots = new Set<number>();
    return markers.filter(({ index }) => !slots.has(index) && slots.add(index));
  };
  return { cuePoints: firstOf(cuePoints), loops: firstOf(loops) };
}
