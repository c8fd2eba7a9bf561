/*
 * Takes the new tags for one file, drops the fields that its format has no place for, and has the
 * rest written through rewriteFile. Checks come first, from the cheapest to the one that looks for
 * the format, and nothing is written until they have passed. Every way out gives a WriteResult, so
 * callers look at its success and need not catch anything.
 */
import { extname } from 'node:path';
import { type FailedAnswer, failureOf, messageOf } from '../../../common/failures';
import { Refusal } from '../../../common/refusal';
import type { TagValues } from '../../../common/tags';
import { exists } from '../../files/not-found';
import { type Rewriting, rewriteFile } from '../../files/rewrite-file';
import { isSupported } from '../../library/tracks/file-types';
import { logger } from '../../logger';
import { fieldTexts, type WritableField } from './field-texts';
import { findFormat } from './write-fields';

export type WriteResult =
  /** The file stays as it is when it has no place for any of the fields. */
  | { success: true; filePath: string; fieldsWritten: WritableField[]; rewriting?: Rewriting }
  | (FailedAnswer & { filePath: string });

const extensionOf = (path: string) => extname(path).toLowerCase();

/** Changes these tags in a file, and nothing else. Never fails: the result says what became of it. */
export async function writeMetadata(path: string, metadata: TagValues): Promise<WriteResult> {
  const failed = (error: unknown): WriteResult => ({ success: false, filePath: path, ...failureOf(error) });
  try {
    if (!(await exists(path))) return failed(new Refusal('file-does-not-exist'));
    if (!isSupported(path)) return failed(new Refusal('unsupported', { kind: extensionOf(path) }));
    const format = await findFormat(path);
    // A field that is undefined is not in the map at all and keeps its value in the file. One that
    // is null is there with no texts, which clears it.
    const fields = new Map([...fieldTexts(metadata)].filter(([field]) => isWritten(path, field, format.fields)));
    const warnOfCorrupt = (names: string[]) => {
      const removed = `Removed ${names.length} corrupt frame(s) from ${path}: ${names.join(', ')}`;
      logger.warn(`[MetadataWriter] ${removed}`);
    };
    const fieldsWritten = [...fields.keys()];
    // Without a field left to write, the file is not touched, and the answer has no rewriting.
    if (fieldsWritten.length === 0) return { success: true, filePath: path, fieldsWritten };
    // The format gets the path of a copy and not that of the file itself, so an error halfway does
    // not leave the file half written.
    const rewriting = await rewriteFile(path, (copy) => format.write(copy, fields, warnOfCorrupt));
    logger.info(`[MetadataWriter] Successfully wrote metadata to: ${path}`, fieldsWritten);
    return { success: true, filePath: path, fieldsWritten, rewriting };
  } catch (error) {
    // With a drive that is pulled just then, the file goes as well.
    if (!(await exists(path).catch(() => true))) return failed(new Refusal('file-does-not-exist'));
    logger.error(`[MetadataWriter] Failed to write metadata to: ${path}`, messageOf(error));
    return failed(error);
  }
}

/**
 * This also logs each field that it turns down, so it should run once per field.
 */
function isWritten(path: string, field: WritableField, fields: readonly WritableField[]): boolean {
  if (fields.includes(field)) return true;
  logger.warn(`[MetadataWriter] ${extensionOf(path)} files have no place for "${field}": it stays in the library`);
  return false;
}
