import type { TrackTags } from '../../../common/library';
import { toSearchText } from '../../../common/search-text';
import type { DataSource } from '../../database/data-source';
import type { MatchableTrack } from '../../matching/track-matcher';

export interface ScannedTrack extends MatchableTrack {
  id: number;
}

/**
 * The tracks that are worth comparing, in clusters with the largest first: those of the same first artist and the same
 * title up to its first bracket, however their letters are typed.
 */
export function findCandidateClusters(db: DataSource, folderId?: number): ScannedTrack[][] {
  const rows = db.handle
    .prepare<unknown[], [id: number, filePath: string, tags: string]>(
      `SELECT id, filePath, tags FROM tracks
      WHERE json_valid(tags) AND isMissing = 0 AND isDeleted = 0 AND folderId = coalesce(?, folderId)`,
    )
    .raw();
  const clusters = new Map<string, ScannedTrack[]>();
  for (const [id, filePath, tags] of rows.iterate(folderId ?? null)) {
    const track = { id, filePath, ...toMatchable(JSON.parse(tags)) };
    const name = [track.artist, withoutBrackets(track.title)].map((text) => toSearchText(text).trim()).join('\n');
    const cluster = clusters.get(name);
    if (cluster) cluster.push(track);
    else clusters.set(name, [track]);
  }
  clusters.delete(NAMELESS);
  return [...clusters.values()].filter((tracks) => tracks.length > 1).sort((one, other) => other.length - one.length);
}

const NAMELESS = '\n';

function toMatchable({ artist, title, bpm, fileSize, duration }: TrackTags): Omit<ScannedTrack, 'id' | 'filePath'> {
  return { artist: artist?.[0] ?? '', title: title ?? '', bpm, fileSize: fileSize ?? 0, duration: duration ?? 0 };
}

/** A title can begin with a bracket, as "(Intro) Song" does. */
function withoutBrackets(title: string): string {
  const brackets = [title.indexOf('('), title.indexOf('[')].filter((at) => at > 0);
  return brackets.length > 0 ? title.slice(0, Math.min(...brackets)) : title;
}
