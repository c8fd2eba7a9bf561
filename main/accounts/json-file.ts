import { mkdirSync, readFileSync, renameSync, writeFileSync } from 'node:fs';
import { dirname } from 'node:path';
import { renameAtOnce } from '../files/when-released';
import { logger } from '../logger';

/** The file's content, or undefined when there is none. A damaged file is kept beside it, and the user starts afresh. */
export function readJson<Content>(path: string): Content | undefined {
  try {
    return JSON.parse(readFileSync(path, 'utf8')) as Content;
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'ENOENT') return undefined;
    if (!(error instanceof SyntaxError)) throw error;
    // Without the error, which quotes the file.
    logger.error(`[ACCOUNTS] Damaged file, kept as ${path}.damaged`);
    renameSync(path, `${path}.damaged`);
    return undefined;
  }
}

/** Replaces the file as a whole or leaves the old one. Only this user may read it. */
export function writeJson(path: string, content: unknown): void {
  mkdirSync(dirname(path), { recursive: true, mode: 0o700 });
  const draft = `${path}.new`;
  writeFileSync(draft, JSON.stringify(content, null, 2), { mode: 0o600, flush: true });
  renameAtOnce(draft, path);
}
