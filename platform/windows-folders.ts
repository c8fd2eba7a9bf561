import { execFileSync } from 'node:child_process';
import { readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { threadId } from 'node:worker_threads';

/** Where Windows notes the user's own folders. "%USERPROFILE%" and the like stand in it as they are. */
const KEY = 'HKCU\\Software\\Microsoft\\Windows\\CurrentVersion\\Explorer\\User Shell Folders';
const READ_LIMIT_MS = 5000;

/** How it calls them. The newer ones have no name there. */
const NAMES = {
  music: 'My Music',
  documents: 'Personal',
  desktop: 'Desktop',
  downloads: '{374DE290-123F-4565-9164-39C4925E467B}',
};

type UserFolders = { [Folder in keyof typeof NAMES]?: string };

let known: UserFolders | undefined;

/**
 * The user can move these folders, and OneDrive does so by itself when it backs them up. They are read once: it takes
 * some 50 ms. None when the registry does not tell.
 */
export function findUserFolders(): UserFolders {
  known ??= readUserFolders();
  return known;
}

function readUserFolders(): UserFolders {
  // What "reg query" prints has lost its accents, depending on the language of Windows. A file has them all.
  const file = join(tmpdir(), `harbenlow-folders-${process.pid}-${threadId}.reg`);
  const reg = join(process.env.SystemRoot ?? 'C:\\Windows', 'System32', 'reg.exe');
  try {
    const options = { timeout: READ_LIMIT_MS, windowsHide: true, stdio: 'ignore' } as const;
    execFileSync(reg, ['export', KEY, file, '/y'], options);
    return parseUserFolders(readFileSync(file, 'utf16le'), process.env);
  } catch (error) {
    console.warn('Windows does not tell where Music and Documents are:', error);
    return {};
  } finally {
    rmSync(file, { force: true });
  }
}

export function parseUserFolders(text: string, variables: Readonly<Record<string, string | undefined>>): UserFolders {
  const values = new Map<string, string>();
  // A long value goes on behind a backslash at the end of its line.
  for (const line of text.replace(/\\\r?\n\s*/g, '').split(/\r?\n/)) {
    const [, name, plain, bytes] = /^"([^"]+)"=(?:"(.*)"|hex\(2\):([\da-f,]*))$/i.exec(line) ?? [];
    if (!name) continue;
    const value =
      plain?.replace(/\\(.)/g, '$1') ?? Buffer.from(bytes?.replaceAll(',', '') ?? '', 'hex').toString('utf16le');
    values.set(name, fillIn(value.replace(/\0.*$/s, ''), variables));
  }
  const folders = Object.entries(NAMES).map(([folder, name]) => [folder, values.get(name)]);
  return Object.fromEntries(folders.filter(([, path]) => path));
}

function fillIn(path: string, variables: Readonly<Record<string, string | undefined>>): string {
  const byName = new Map(Object.entries(variables).map(([name, value]) => [name.toUpperCase(), value]));
  return path.replace(/%([^%]+)%/g, (place, name: string) => byName.get(name.toUpperCase()) ?? place);
}
