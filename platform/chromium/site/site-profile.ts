import { rmSync } from 'node:fs';
import { join } from 'node:path';
import { changePreferences, setPreferences } from '../profile-preferences';

const CONTINUE_WHERE_LEFT_OFF = 1;

/**
 * Has the browser keep the cookies that end with its session: many sites give their sign-in nothing longer. It does so
 * when it is to continue where it left off. What it would continue with is deleted, so that no old page returns.
 */
export function prepareSiteProfile(profileFolder: string): void {
  setPreferences(profileFolder);
  changePreferences(profileFolder, ({ session }) => {
    const settings = session as { restore_on_startup?: number } | undefined;
    if (settings?.restore_on_startup === CONTINUE_WHERE_LEFT_OFF) return {};
    return { session: { ...settings, restore_on_startup: CONTINUE_WHERE_LEFT_OFF } };
  });
  rmSync(join(profileFolder, 'Default', 'Sessions'), { recursive: true, force: true });
}
