import { basename } from 'node:path';
import type {
  DjExportChildCrate,
  DjExportChildResult,
  DjExportProgress,
  DjExportRequest,
  DjExportResult,
  DjExportTrack,
} from '../../../common/dj-export';
import { type Failure, failureOf } from '../../../common/failures';
import { Refusal } from '../../../common/refusal';
import type { Drives } from '../../library/volumes/drives';
import { logger } from '../../logger';
import type { DjBackupCoordinator } from '../backup/backup-coordinator';
import type { DjAppDetector } from '../detection/dj-app-detector';
import type { SystemPlaces } from '../system-places';

const MOST_NAMES = 5;

export interface ExportCollaborators {
  detector: Pick<DjAppDetector, 'detectSeratoVolumesDetailed' | 'getRunningApps'>;
  backups: Pick<DjBackupCoordinator, 'ensureDailyBackupForApp'>;
  drives: Pick<Drives, 'isReplaced'>;
  places: SystemPlaces;
}

/** The playlist as a whole, or one of its sections. */
interface ExportPart {
  section?: DjExportChildCrate;
  tracks: DjExportTrack[];
}

/** What became of one part. */
export interface WrittenPart {
  exported: readonly DjExportTrack[];
  playlistPath: string;
  /** When another name was used than the wanted one. */
  resolvedName?: string;
  warnings?: Failure[];
}

type ReportProgress = (progress: Omit<DjExportProgress, 'target'>) => void;

/** Writes a playlist to one target. Rejects when that fails as a whole. */
export type ExportPlaylist = (
  request: DjExportRequest,
  report: ReportProgress,
  collaborators: ExportCollaborators,
) => Promise<DjExportResult>;

/** The whole comes first, so that its sections can lie in it. */
export function partsOf({ tracks, includeParent = true, childCrates = [] }: DjExportRequest): ExportPart[] {
  const sections = childCrates.map((section) => ({ section, tracks: section.tracks }));
  return includeParent ? [{ tracks }, ...sections] : sections;
}

/**
 * Writes one part after the other. A section that fails does not stop the others. Rejects when nothing could be written,
 * and when the whole could not: its sections would have no place.
 */
export async function writeParts(
  parts: readonly ExportPart[],
  kind: 'crates' | 'playlists' | 'M3U files',
  write: (part: ExportPart, number: number) => Promise<WrittenPart>,
): Promise<DjExportResult> {
  const result: DjExportResult = { success: true, tracksExported: 0, tracksAddedToDatabase: 0, warnings: [] };
  const childResults: DjExportChildResult[] = [];
  const songs = new Set<string>();
  for (const [number, part] of parts.entries()) {
    const { section } = part;
    try {
      const { warnings = [], exported, ...others } = await write(part, number);
      const written = { ...others, tracksExported: exported.length };
      for (const { filePath } of exported) songs.add(filePath);
      result.playlistPath ??= written.playlistPath;
      if (section) childResults.push({ id: section.id, name: section.name, success: true, warnings, ...written });
      else Object.assign(result, written, { warnings });
    } catch (error) {
      if (!section) throw error;
      const failure = { success: false, tracksExported: 0, ...failureOf(error), warnings: [] };
      logger.error(`Failed to export the section "${section.name}":`, error);
      childResults.push({ id: section.id, name: section.name, ...failure });
    }
  }
  if (!result.playlistPath) throw new Refusal('nothing-written', { kind, reason: childResults[0] ?? '' });
  // A song of the whole stands in its section too.
  return parts.some(({ section }) => section) ? { ...result, tracksExported: songs.size, childResults } : result;
}

/** Says that the whole could not be written, without which its sections are not even tried. */
export async function unlessWholeFails<Written>(
  what: string,
  part: ExportPart,
  writing: Promise<Written>,
): Promise<Written> {
  try {
    return await writing;
  } catch (error) {
    throw part.section ? error : new Refusal('whole-not-written', { kind: what, reason: error as Error });
  }
}

/** The share of one part of all in the work, in percent. Before and behind it there are other steps. */
export function shareOf(parts: readonly ExportPart[], number: number): { start: number; width: number } {
  const width = 80 / parts.length;
  return { start: 10 + number * width, width };
}

export function uniqueTracks(tracks: readonly DjExportTrack[]): DjExportTrack[] {
  return [...new Map(tracks.map((track) => [track.filePath, track])).values()];
}

/** Names the first of these tracks. No warning when there are none. */
export function warningAbout(
  tracks: readonly DjExportTrack[],
  reason: 'tracks-skipped' | 'tracks-not-there' | 'tracks-of-two-lines',
): Failure[] {
  if (tracks.length === 0) return [];
  const first = tracks.slice(0, MOST_NAMES).map(({ title, filePath }) => title || basename(filePath));
  const rest = tracks.length - first.length;
  const names = first.join(', ');
  const told = rest > 0 ? failureOf(new Refusal('names-and-more', { names, rest })) : names;
  return [failureOf(new Refusal(reason, { count: tracks.length, names: told }))];
}

/** "1 Serato crate", "3 Serato crates". */
export function countOf(count: number, thing: string): string {
  return `${count} ${thing}${count === 1 ? '' : 's'}`;
}
