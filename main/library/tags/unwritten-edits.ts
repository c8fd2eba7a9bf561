import type { TrackTags } from '../../../common/library';
import type { DataSource } from '../../database/data-source';
import { toStoredTime } from '../../database/stored-time';
import type { MetadataChangeLog } from '../../database/tables/tag-changes';

/** Said of a change whose file was gone when its turn came. A file that comes back there counts as another one. */
export const FILE_NOT_FOUND = 'File not found';

/** A file as it was read. */
interface ReadFile {
  id: number;
  fileModifiedAt?: Date;
}

interface Edit extends Pick<MetadataChangeLog, 'trackId' | 'field' | 'newValue' | 'fileWriteStatus' | 'writeError'> {
  /** The file's own time since then. */
  fileWrittenAt: string | null;
  /** The file's time as the library knows it. */
  fileModifiedAt: string | null;
}

/**
 * What was changed here in the tags of these tracks and was not in their files when those were read: still on its way
 * there, without a place in them, or written since. It counts more than what a file said.
 */
export function findUnwrittenEdits(db: DataSource, files: ReadFile[]): Map<number, TrackTags> {
  const modified = new Map(files.map(({ id, fileModifiedAt }) => [id, fileModifiedAt && toStoredTime(fileModifiedAt)]));
  // Of the columns beside "max", SQLite gives those of the same row: the latest change of each tag.
  const edits = db.query<Edit>(
    `SELECT trackId, field, newValue, fileWriteStatus, writeError, fileWrittenAt, fileModifiedAt, max(changes.id)
    FROM metadata_change_log changes JOIN tracks ON tracks.id = trackId
    WHERE trackId IN (SELECT value FROM json_each(?)) AND fileWriteStatus NOT IN ('superseded', 'cancelled')
    GROUP BY trackId, field`,
    [JSON.stringify([...modified.keys()])],
  );
  const values = new Map<number, TrackTags>();
  for (const edit of edits.filter((edit) => isUnwritten(edit, modified.get(edit.trackId)))) {
    const value: unknown = edit.newValue === null ? undefined : (JSON.parse(edit.newValue) ?? undefined);
    values.set(edit.trackId, { ...values.get(edit.trackId), [edit.field]: value });
  }
  return values;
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

function isUnwritten(edit: Edit, readAt: string | undefined): boolean {
  if (edit.fileWriteStatus !== 'written') return edit.writeError !== FILE_NOT_FOUND;
  // An older file that took this one's place is known by its time before it is read.
  const isKnown = readAt === undefined || readAt === edit.fileModifiedAt;
  return !isKnown && (edit.fileWrittenAt ?? '') > readAt;
}
