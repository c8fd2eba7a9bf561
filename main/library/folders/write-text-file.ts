/*
 * Puts a text from the window into a file and answers whether that worked, with the reason for a
 * failure in the log. Path and content arrive unchecked and must first pass `refusalOf`; the text
 * then goes into a draft that replaces the target in one step. When macOS denies access, the user
 * is asked for the target's folder, and the write is tried once more.
 */
import { randomUUID } from 'node:crypto';
import { rename, rm, writeFile } from 'node:fs/promises';
import { basename, dirname, extname, isAbsolute, join, normalize, resolve } from 'node:path';
import { desktopShell } from '../../../platform/desktop-shell';
import { makeFolder } from '../../files/make-folder';
import { whenReleased } from '../../files/when-released';
import { logger } from '../../logger';

const ALLOWED_EXTENSIONS = ['.m3u', '.m3u8', '.txt'];
/**
 * Bytes in UTF-8, not characters; a text of exactly this size still passes.
 */
const MAX_CONTENT_SIZE = 10 * 1024 * 1024;

/** Writes a playlist that the window has made. Nothing but playlists and texts can be written in this way. */
export async function writeTextFile(path: unknown, content: unknown): Promise<boolean> {
  const refusal = refusalOf(path, content);
  if (refusal) {
    logger.error(`Error writing file: ${refusal}`);
    return false;
  }
  // The casts hold because `refusalOf` has turned away whatever is no string. The content may be
  // empty, the path may not.
  const target = normalize(path as string);
  const text = content as string;
  try {
    await write(target, text);
    return true;
  } catch (error) {
    const isForbidden = ['EACCES', 'EPERM'].includes((error as NodeJS.ErrnoException).code ?? '');
    if (isForbidden && process.platform === 'darwin' && (await askForAccess(target))) return writeAgain(target, text);
    logger.error('Error writing file:', error);
    return false;
  }
}

function refusalOf(path: unknown, content: unknown): string | undefined {
  // The types come first, since the path functions below throw on anything but a string.
  if (typeof path !== 'string' || !path) return 'Invalid file path provided';
  if (typeof content !== 'string') return 'Invalid content provided';
  if (!isAbsolute(path)) return 'Relative paths not allowed';
  const extension = extname(path).toLowerCase();
  if (!ALLOWED_EXTENSIONS.includes(extension))
    return `Extension ${extension} not allowed. Allowed: ${ALLOWED_EXTENSIONS.join(', ')}`;
  if (Buffer.byteLength(content) > MAX_CONTENT_SIZE)
    return `Content too large. Maximum size: ${MAX_CONTENT_SIZE} bytes`;
  return undefined;
}

/** What fails leaves the playlist that was there. */
async function write(path: string, content: string): Promise<void> {
  const folder = dirname(path);
  await makeFolder(folder);
  // Beside the target, because a rename cannot cross from one file system to another.
  const draft = join(folder, `.harbenlow-${randomUUID()}`);
  try {
    // The flush brings the text to the disk before the rename lets it take the old file's place.
    await writeFile(draft, content, { flush: true });
    await whenReleased(() => rename(draft, path));
  } catch (error) {
    // With `force`, a draft that was never made raises no error of its own that would hide the
    // first one.
    await rm(draft, { force: true });
    throw error;
  }
  logger.info(`File written successfully: ${path}`);
}

/** macOS opens a folder to the application when the user chooses it. */
async function askForAccess(path: string): Promise<boolean> {
  const folder = dirname(path);
  logger.info(`[WRITE_FILE] Permission denied for ${path}, prompting user...`);
  const [chosen] =
    (await desktopShell().dialogs.chooseFolders({
      title: { key: 'grant-folder-access', values: { folder: basename(folder) } },
      defaultPath: folder,
      buttonLabel: { key: 'grant-access' },
    })) ?? [];
  if (!chosen) logger.info('[WRITE_FILE] User cancelled permission dialog');
  else if (resolve(chosen) !== folder)
    logger.warn(`[WRITE_FILE] User selected wrong directory: ${chosen} (expected: ${folder})`);
  // Only the very folder counts; one above it is turned down like a cancelled dialog.
  return chosen !== undefined && resolve(chosen) === folder;
}

/**
 * Calls `write` directly, so a second denial ends in false and not in another dialog.
 */
async function writeAgain(path: string, content: string): Promise<boolean> {
  logger.info('[WRITE_FILE] User granted permission, retrying...');
  try {
    await write(path, content);
    return true;
  } catch (error) {
    logger.error('[WRITE_FILE] File write failed even after permission grant', error);
    return false;
  }
}
