import { mkdir, readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';

/** Has the browser not offer to keep the passwords that are typed into the application's window. */
export async function setPreferences(profileFolder: string): Promise<void> {
  const folder = join(profileFolder, 'Default');
  const file = join(folder, 'Preferences');
  // A new profile has none yet, and a damaged file the browser would replace as well.
  const preferences = await readFile(file, 'utf8')
    .then(JSON.parse)
    .catch(() => ({}));
  if (preferences.credentials_enable_service === false) return;
  // As closed as the browser makes it: the sign-in is kept here.
  await mkdir(folder, { recursive: true, mode: 0o700 });
  await writeFile(file, JSON.stringify({ ...preferences, credentials_enable_service: false }), { mode: 0o600 });
}
