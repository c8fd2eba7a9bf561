/*
 * Measures reading tags and scanning folders. The rows of `scan` call the library's classes
 * directly in this process and return a bare figure beside their own, so their limits are ratios.
 * Both walk the same folder with `filesBelow`. `fullScan` asks the running application instead and
 * has a fixed limit.
 */
import type { Dirent } from 'node:fs';
import { readdir, stat } from 'node:fs/promises';
import { join } from 'node:path';
import { runWithConcurrency } from '../../common/concurrency';
import { openDataSource } from '../../main/database/data-source';
import { FolderScanner } from '../../main/library/scan/folder-scan';
import { TagReaders } from '../../main/library/tags/tag-readers';
import { TrackRepository } from '../../main/library/tracks/track-repository';
import { volumes } from '../../main/library/volumes/testing';
import type { Row } from './row';
import { time, timeHere } from './timing';

/** How many files are asked for their status at once, as by the scan. */
const AT_ONCE = 15;

export const scan: Row[] = [
  {
    work: 'Read the tags of 85,000 files',
    limit: { timesBare: 0.25 },
    async measure(bench) {
      const folderPath = bench.music('Collection');
      // Listed once and outside the clock, so both runs read the same files.
      const files = await filesBelow(folderPath);
      const readOn = async (readers: TagReaders) => {
        const figure = await timeHere(() =>
          Promise.all(files.map((filePath) => readers.read({ filePath, folderPath }))),
        );
        // Closes the readers it was given, so each run needs new ones.
        await readers.close();
        return figure;
      };
      // One thread, as built: in this process the same reader takes three times as long, since it runs on the sources.
      const { milliseconds: bare } = await readOn(new TagReaders(undefined, 1));
      return { ...(await readOn(new TagReaders())), bare };
    },
  },
  {
    work: 'Scan the folders again, nothing changed',
    limit: { timesBare: 2 },
    async measure(bench) {
      const folder = bench.music('Collection');
      // Listing the folder counts here, since the scanner has to find the files too.
      const bare = await time(async () => {
        await runWithConcurrency(await filesBelow(folder), (file) => stat(file), AT_ONCE);
      });
      const dataSource = openDataSource(bench.database);
      const scanner = new FolderScanner(new TrackRepository(dataSource), volumes.drives);
      const figure = await timeHere(() => scanner.scanFolder(1, folder));
      dataSource.destroy();
      return { ...figure, bare };
    },
  },
];

/** In the running application, with a window that follows it. */
export const fullScan: Row = {
  work: 'Scan the library, all files read anew',
  limit: { milliseconds: 60_000 },
  async measure(bench) {
    // The page comes first, so that opening it is not part of the time.
    await bench.page();
    const running = await bench.application();
    // `time` gives only a number; `watch` makes the row's figure of it.
    return running.watch(() => time(() => running.application.ask('library:scanStart')));
  },
};

async function filesBelow(folder: string): Promise<string[]> {
  const entries: Dirent[] = await readdir(folder, { recursive: true, withFileTypes: true });
  // `name` is relative to `parentPath`, which differs in nested folders. Folders and symbolic
  // links are left out.
  return entries.filter((entry) => entry.isFile()).map(({ parentPath, name }) => join(parentPath, name));
}
