/*
 * Turns a list of reads and edits on the libraries of Serato, VirtualDJ and djay Pro into
 * benchmark rows. Each row first times a plain read of the library file, then does its work three
 * times and reports the median figure beside that plain time. The edits work in the shared sample
 * home, so a later run starts from what an earlier one left.
 */
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { DjayProDatabaseReader } from '../../main/dj/djay/library-reader';
import { SeratoDatabaseReader } from '../../main/dj/serato/database-reader';
import { SeratoDatabaseWriter } from '../../main/dj/serato/database-writer';
import { VirtualDJDatabaseReader } from '../../main/dj/virtualdj/database-reader';
import { editTracks } from '../../main/dj/virtualdj/edit-tracks';
import { djayDatabase } from '../sample-library/djay-library';
import { virtualDjFolder } from '../sample-library/virtualdj-library';
import type { Figure, Limit, Row } from './row';
import { medianFigure, medianTime, timeHere } from './timing';

const RUNS = 3;

/** A piece of work on the library file of a DJ program. An edit gives one track another title. */
interface FileWork {
  work: string;
  limit?: Limit;
  /**
   * The file whose plain reading the work is held against.
   */
  file(home: string): string;
  /**
   * The reads ignore the path and the title; the edits need both.
   */
  run(home: string, path: string, title: string): Promise<unknown>;
}

const serato = { file: (home: string) => join(home, '_Serato_', 'database V2') };
const virtualDj = { file: (home: string) => join(virtualDjFolder(home), 'database.xml') };

const works: FileWork[] = [
  {
    ...serato,
    work: 'Read all tracks from Serato\'s "database V2"',
    run: (home) => new SeratoDatabaseReader(home).readTracks(),
  },
  {
    ...serato,
    work: 'Edit one track in Serato\'s "database V2"',
    run: (home, path, title) => new SeratoDatabaseWriter(home).updateTrackMetadata(path, { title }),
  },
  {
    ...virtualDj,
    work: 'Read all tracks from VirtualDJ\'s "database.xml"',
    run: (home) => new VirtualDJDatabaseReader(virtualDj.file(home)).readTracks(),
  },
  {
    ...virtualDj,
    work: 'Edit one track in VirtualDJ\'s "database.xml"',
    // The map holds a function for each path to change. This one copies the track, so the other
    // fields keep their values.
    run: (home, path, title) =>
      editTracks({ path: virtualDj.file(home) }, new Map([[path, (track) => ({ ...track, title })]])),
  },
  {
    work: "Read all tracks and their cue points from djay Pro's library",
    file: djayDatabase,
    run: readDjayLibrary,
  },
];

/** Each beside the bare reading of the file. */
export const djFiles: Row[] = works.map(({ work, limit, file, run }) => ({
  work,
  limit,
  async measure({ home, collection }) {
    // The track in the middle of the collection: of 100,000, the one at index 50,000. An empty
    // collection gives an empty path.
    const path = collection.tracks[Math.floor(collection.tracks.length / 2)]?.filePath ?? '';
    const bare = await medianTime(RUNS, () => readFile(file(home)));
    const figures: Figure[] = [];
    // The title runs from "Title 0" to "Title 2", so each round has a real change to write.
    while (figures.length < RUNS) figures.push(await timeHere(() => run(home, path, `Title ${figures.length}`)));
    return { ...medianFigure(figures), bare };
  },
}));

async function readDjayLibrary(home: string): Promise<void> {
  const reader = new DjayProDatabaseReader(djayDatabase(home));
  await reader.open();
  await reader.readTracks();
  reader.close();
}
