import { randomUUID } from 'node:crypto';
import { mkdirSync, readFileSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { isMainThread } from 'node:worker_threads';
import { desktopShell } from '../../platform/desktop-shell';

const UUID = /^[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}$/i;

let cached: string | undefined;

/** Ties the reports of one installation together. Made once for each data folder, and says nothing about its user. */
export function getInstallationId(): string {
  if (!isMainThread) throw new Error('installation-id is main-process only — pass the value via workerData if needed');
  cached ??= readId() ?? makeId();
  return cached;
}

export function safeGetInstallationId(): string {
  try {
    return getInstallationId();
  } catch {
    return 'unknown';
  }
}

function readId(): string | undefined {
  try {
    const text = readFileSync(idFile(), 'utf8').trim();
    return UUID.test(text) ? text : undefined;
  } catch {
    return undefined; // No file yet, or one that cannot be read: a new id takes its place.
  }
}

/** An id that cannot be written holds for this run. */
function makeId(): string {
  const id = randomUUID();
  const draft = `${idFile()}.tmp`;
  try {
    mkdirSync(desktopShell().process.userDataFolder, { recursive: true });
    writeFileSync(draft, id);
    renameSync(draft, idFile());
  } catch {
    rmSync(draft, { force: true });
  }
  return id;
}

function idFile(): string {
  return join(desktopShell().process.userDataFolder, 'installation-id.txt');
}
