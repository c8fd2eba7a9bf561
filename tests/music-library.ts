import { mkdirSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import type { Page } from 'puppeteer-core';
import { openTestDatabase } from '../main/database/testing';
import { seratoDatabasePath } from '../main/dj/serato/serato-folders';
import { Application } from './application';
import { makeSampleAudio } from './sample-audio';

type Library = ReturnType<typeof openTestDatabase>;

/** Makes the library of a user who has already said where their music lies. `fill` adds what else it knows. */
export function makeLibrary(home: string, folder: string, fill?: (library: Library) => void): void {
  mkdirSync(join(home, 'data'));
  const library = openTestDatabase(join(home, 'data'));
  library.run('INSERT INTO folders (id, path) VALUES (1, ?)', [folder]);
  fill?.(library);
  library.destroy();
}

/** Makes a folder of short songs with these tags. Their files are named after their titles. */
export async function makeSongs(folder: string, songs: { title: string; [tag: string]: string }[]): Promise<void> {
  mkdirSync(folder);
  await Promise.all(songs.map((tags) => makeSampleAudio(join(folder, `${tags.title}.mp3`), { tags })));
}

/** Makes an empty library of Serato, so that crates can be exported to it. */
export function makeSeratoLibrary(home: string): void {
  mkdirSync(dirname(seratoDatabasePath(home)), { recursive: true });
  writeFileSync(seratoDatabasePath(home), '');
}

/** Starts the application with that library, signs its user in, and waits until all music has been scanned. */
export async function openLibrary(home: string): Promise<{ application: Application; page: Page }> {
  const application = await Application.start({ home });
  const page = await application.signUp();
  await page.setViewport({ width: 1440, height: 900 });
  await application.prepared();
  return { application, page };
}

/** Starts the application once more for a user it knows. */
export async function reopenLibrary(home: string): Promise<{ application: Application; page: Page }> {
  const application = await Application.start({ home });
  const page = await application.page();
  await page.setViewport({ width: 1440, height: 900 });
  await application.prepared();
  return { application, page };
}
