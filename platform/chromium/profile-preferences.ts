import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';

/** Has the browser not offer to keep the passwords that are typed into the application's window. */
export function setPreferences(profileFolder: string): void {
  const folder = join(profileFolder, 'Default');
  const file = join(folder, 'Preferences');
  const preferences = readPreferences(file);
  if (preferences.credentials_enable_service === false) return;
  // With the access rights that the browser itself gives it: the sign-in is kept here.
  mkdirSync(folder, { recursive: true, mode: 0o700 });
  writeFileSync(file, JSON.stringify({ ...preferences, credentials_enable_service: false }), { mode: 0o600 });
}

/** A new profile has none yet, and a damaged file the browser would replace as well. */
function readPreferences(file: string): Record<string, unknown> {
  try {
    return JSON.parse(readFileSync(file, 'utf8'));
  } catch {
    return {};
  }
}
