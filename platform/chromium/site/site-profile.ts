import { rmSync } from 'node:fs';
import { join } from 'node:path';
import { changePreferences, setPreferences } from '../profile-preferences';

const CONTINUE_WHERE_LEFT_OFF = 1;

/**
 * Has the browser keep the cookies that end with its session: many sites give their sign-in nothing longer. It does so
 * when it is to continue where it left off. What it would continue with is deleted, so that no old page returns.
 *
 * False when the browser does not do so. On some systems it throws a setting away that it has not made itself.
 */
export function prepareSiteProfile(profileFolder: string): boolean {
  let keepsCookies = process.platform === 'linux';
  changePreferences(profileFolder, (preferences) => {
    const session = preferences.session as { restore_on_startup?: number } | undefined;
    const isSet = session?.restore_on_startup === CONTINUE_WHERE_LEFT_OFF;
    const hasRun = Object.keys(preferences).length > 0;
    if (hasRun) keepsCookies = isSet;
    return isSet ? {} : { session: { ...session, restore_on_startup: CONTINUE_WHERE_LEFT_OFF } };
  });
  setPreferences(profileFolder);
  try {
    rmSync(join(profileFolder, 'Default', 'Sessions'), { recursive: true, force: true });
  } catch {
    // Windows keeps what an old browser has open. This start then finds the profile in use, and the next try comes back.
  }
  return keepsCookies;
}
