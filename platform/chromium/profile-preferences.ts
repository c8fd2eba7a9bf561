import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';

type Preferences = Record<string, unknown>;

/** Has the browser not offer to keep passwords: ours are kept here, and so are those of the sites that we use. */
export function setPreferences(profileFolder: string): void {
  changePreferences(profileFolder, ({ credentials_enable_service }) =>
    credentials_enable_service === false ? {} : { credentials_enable_service: false },
  );
}

/** Writes the file only when there is something to change. */
export function changePreferences(profileFolder: string, change: (preferences: Preferences) => Preferences): void {
  const folder = join(profileFolder, 'Default');
  const file = join(folder, 'Preferences');
  const preferences = readPreferences(file);
  const changes = change(preferences);
  if (Object.keys(changes).length === 0) return;
  // With the access rights that the browser itself gives it: the sign-in is kept here.
  mkdirSync(folder, { recursive: true, mode: 0o700 });
  writeFileSync(file, JSON.stringify({ ...preferences, ...changes }), { mode: 0o600 });
}

/** A new profile has none yet, and a damaged file the browser would replace as well. */
function readPreferences(file: string): Preferences {
  try {
    return JSON.parse(readFileSync(file, 'utf8')) ?? {};
  } catch {
    return {};
  }
}
