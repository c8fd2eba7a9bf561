import type { TrackTags } from '../../../common/library';
import { toSearchText } from '../../../common/search-text';
import type { DataSource } from '../../database/data-source';
import type { MatchableTrack } from '../../matching/compare-tracks';

export interface ScannedTrack extends MatchableTrack {
  id: number;
}

/**
 * Folders on drives that were last seen at another path. The library can know the same files there: whoever kept one of two
 * such tracks would lose the file of both, as soon as the drive is back at the old path.
 */
const FORMER_PLACES = `SELECT folders.id FROM folders JOIN volumes ON volumes.id = volumeId
  WHERE isOnline = 0 AND EXISTS (SELECT 1 FROM volumes other WHERE other.fileSystemId = volumes.fileSystemId
    AND (other.isOnline, other.lastSeenAt, other.id) > (0, volumes.lastSeenAt, volumes.id))`;

/**
 * The ids of the tracks that are worth comparing, in clusters with the largest first: those of the same first artist and
 * the same title up to its first bracket, however their letters are typed.
 */
export function findCandidateClusters(db: DataSource, folderId?: number): number[][] {
  // The plus keeps SQLite from going through an index to nearly all rows.
  const rows = db.handle
    .prepare<unknown[], [id: number, tags: string]>(
      `SELECT id, tags FROM tracks
      WHERE tags IS NOT NULL AND +isMissing = 0 AND +isDeleted = 0 AND +folderId = coalesce(?, folderId)
        AND +folderId NOT IN (${FORMER_PLACES})`,
    )
    .raw();
  /** Most names belong to one track only. */
  const tracks = new Map<string, number | number[]>();
  for (const [id, tags] of rows.iterate(folderId ?? null)) {
    const { artist, title } = readTags(tags);
    const name = `${nameKey(artist)}\n${nameKey(withoutBrackets(title))}`;
    const known = tracks.get(name);
    if (known === undefined) tracks.set(name, id);
    else if (typeof known === 'number') tracks.set(name, [known, id]);
    else known.push(id);
  }
  tracks.delete(NAMELESS);
  return [...tracks.values()].filter((ids) => typeof ids === 'object').sort((one, other) => other.length - one.length);
}

export function loadTracks(db: DataSource, ids: number[]): Map<number, ScannedTrack> {
  const rows = db.query<{ id: number; filePath: string; tags: string }>(
    'SELECT id, filePath, tags FROM tracks WHERE id IN (SELECT value FROM json_each(?))',
    [JSON.stringify(ids)],
  );
  return new Map(rows.map(({ id, filePath, tags }) => [id, { id, filePath, ...readTags(tags) }]));
}

const NAMELESS = '\n';
const nameKey = (text: string) => toSearchText(text).trim();

function readTags(text: string): Omit<ScannedTrack, 'id' | 'filePath'> {
  const { artist, title, bpm, fileSize, duration }: TrackTags = parse(text);
  return { artist: artist?.[0] ?? '', title: title ?? '', bpm, fileSize: fileSize ?? 0, duration: duration ?? 0 };
}

/** One damaged row must not keep the others from being compared. */
function parse(text: string): TrackTags {
  try {
    return JSON.parse(text);
  } catch {
    return {};
  }
}

/** A title can begin with a bracket, as "(Intro) Song" does. */
function withoutBrackets(title: string): string {
  const brackets = [title.indexOf('('), title.indexOf('[')].filter((at) => at > 0);
  return brackets.length > 0 ? title.slice(0, Math.min(...brackets)) : title;
}
