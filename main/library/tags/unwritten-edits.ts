import type { TrackTags } from '../../../common/library';
import { FILE_NOT_FOUND } from '../../../common/tags';
import type { DataSource } from '../../database/data-source';
import { toStoredTime } from '../../database/stored-time';
import type { MetadataChangeLog } from '../../database/tables/tag-changes';
import { EXTENSIONS_WITHOUT_TAGS } from '../tracks/file-types';

/** A file as it was read. */
interface ReadFile {
  id: number;
  /** When its reading began. */
  readAt?: Date;
  fileModifiedAt?: Date;
}

interface Edit extends Pick<MetadataChangeLog, 'trackId' | 'field' | 'newValue' | 'fileWriteStatus' | 'writeError'> {
  fileWrittenAt: string | null;
}

/**
 * What was changed here in the tags of these tracks and was not in their files when those were read: still on its way
 * there, without a place in them, or written since. It counts more than what a file said.
 */
export function findUnwrittenEdits(db: DataSource, files: ReadFile[]): Map<number, TrackTags> {
  const now = toStoredTime(new Date());
  const seen = new Map(files.map((file) => [file.id, toStoredTime(lastSeen(file))]));
  // Of the columns beside "max", SQLite gives those of the same row: the latest change of each tag.
  const edits = db.query<Edit>(
    `SELECT trackId, field, newValue, fileWriteStatus, writeError, fileWrittenAt, max(id)
    FROM metadata_change_log
    WHERE trackId IN (SELECT value FROM json_each(?)) AND fileWriteStatus NOT IN ('superseded', 'cancelled')
    GROUP BY trackId, field`,
    [JSON.stringify([...seen.keys()])],
  );
  const values = new Map<number, TrackTags>();
  for (const edit of edits.filter((edit) => isUnwritten(edit, seen.get(edit.trackId) ?? '', now))) {
    const value: unknown = edit.newValue === null ? undefined : (JSON.parse(edit.newValue) ?? undefined);
    values.set(edit.trackId, { ...values.get(edit.trackId), [edit.field]: value });
  }
  return values;
}

/**
 * The tags of tracks whose files never get them, as long as those files are what they were when they were read last.
 * Nothing tells which of the tags the user has changed.
 */
export function findLibraryTags(db: DataSource, files: ReadFile[]): Map<number, TrackTags> {
  const stored = db.query<{ id: number; tags: string; fileModifiedAt: string }>(
    `SELECT id, tags, fileModifiedAt FROM tracks
    WHERE id IN (SELECT value FROM json_each(?)) AND lower(substr(filePath, -4)) IN (SELECT value FROM json_each(?))
      AND tags ->> '$.fileSize' IS NOT NULL AND fileModifiedAt IS NOT NULL`,
    [JSON.stringify(files.map(({ id }) => id)), JSON.stringify(EXTENSIONS_WITHOUT_TAGS.map((name) => `.${name}`))],
  );
  const times = new Map(files.map(({ id, fileModifiedAt }) => [id, fileModifiedAt && toStoredTime(fileModifiedAt)]));
  const unchanged = stored.filter(({ id, fileModifiedAt }) => times.get(id) === fileModifiedAt);
  return new Map(unchanged.map(({ id, tags }) => [id, JSON.parse(tags)]));
}

/**
 * For when other files have come to the places of these tracks. Their edits were for the old ones: none that waits is
 * written, none that was written counts more than what the new file says, and none can be taken back there.
 */
export function closeEdits(db: DataSource, trackIds: number[]): void {
  const waits = "fileWriteStatus IN ('pending', 'failed', 'skipped')";
  db.run(
    `UPDATE metadata_change_log
    SET writeError = iif(${waits}, ?, writeError), fileWriteStatus = iif(${waits}, 'skipped', fileWriteStatus),
      fileWrittenAt = NULL, isReverted = 1, revertedAt = coalesce(revertedAt, ?)
    WHERE trackId IN (SELECT value FROM json_each(?))`,
    [FILE_NOT_FOUND, new Date(), JSON.stringify(trackIds)],
  );
}

function isUnwritten({ fileWriteStatus, fileWrittenAt, writeError }: Edit, seenAt: string, now: string): boolean {
  if (fileWriteStatus !== 'written') return writeError !== FILE_NOT_FOUND;
  // What was written in the future was written while the clock was wrong.
  return fileWrittenAt !== null && fileWrittenAt > seenAt && fileWrittenAt <= now;
}

/** Its own time alone does not tell: an older copy from another computer may have taken its place. */
function lastSeen({ readAt, fileModifiedAt }: ReadFile): Date {
  return new Date(Math.max(readAt?.getTime() ?? 0, fileModifiedAt?.getTime() ?? 0));
}
