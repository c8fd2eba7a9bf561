import { existsSync, type Stats, statSync } from 'node:fs';
import type { TrackTags } from '../../../common/library';
import type { MarkerLog } from '../../dj/serato/markers/marker-log';
import { isNotFound } from '../../files/not-found';
import { type AudioMetadata, extractMetadata } from './read-tags';
import { fallbackTags } from './track-tags';

/** A track's file and the library folder that it was found in. */
export interface TrackFile {
  filePath: string;
  folderPath: string;
}

export type FileReading =
  | ({ state: 'read'; fileModifiedAt: Date } & AudioMetadata)
  /** It is there but cannot be understood; the tags hold what its name tells. */
  | { state: 'unreadable'; fileModifiedAt?: Date; tags: TrackTags; error: string }
  | { state: 'missing' }
  /** Its whole folder cannot be reached, which says nothing about the file. */
  | { state: 'unreachable' };

/** Reads one file, whatever state it is in. */
export async function readTrackFile({ filePath, folderPath }: TrackFile, log: MarkerLog): Promise<FileReading> {
  let status: Stats;
  try {
    status = statSync(filePath);
  } catch (error) {
    if (!existsSync(folderPath)) return { state: 'unreachable' };
    return isNotFound(error) ? { state: 'missing' } : unreadable(filePath, error);
  }
  const fileModifiedAt = status.mtime;
  try {
    return { state: 'read', fileModifiedAt, ...(await extractMetadata(filePath, log)) };
  } catch (error) {
    return unreadable(filePath, error, fileModifiedAt);
  }
}

function unreadable(filePath: string, error: unknown, fileModifiedAt?: Date): FileReading {
  return { state: 'unreadable', fileModifiedAt, tags: fallbackTags(filePath), error: String(error) };
}
