import { mkdirSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'puppeteer-core';
import { openTestDatabase } from '../main/database/testing';
import { Application } from './application';

type Library = ReturnType<typeof openTestDatabase>;

/** Makes the library of a user who has already said where their music lies. `fill` adds what else it knows. */
export function makeLibrary(home: string, folder: string, fill?: (library: Library) => void): void {
  mkdirSync(join(home, 'data'));
  const library = openTestDatabase(join(home, 'data'));
  library.run('INSERT INTO folders (id, path) VALUES (1, ?)', [folder]);
  fill?.(library);
  library.destroy();
}

/** Starts the application with that library, signs its user in, and waits until all music has been scanned. */
export async function openLibrary(home: string): Promise<{ application: Application; page: Page }> {
  const application = await Application.start({ home });
  const page = await application.signUp();
  await page.setViewport({ width: 1440, height: 900 });
  await application.logged('Startup pipeline complete');
  return { application, page };
}
