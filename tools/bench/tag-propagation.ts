/*
 * Measures how long a changed genre takes to reach the Serato and VirtualDJ libraries in the
 * bench's home folder. Both writers share the same collaborators, and each run sends the same
 * tracks to both at once. The bare figure is the median time of reading the two library files one
 * after the other.
 */
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { DjAppDetector } from '../../main/dj/detection/dj-app-detector';
import { DjDatabasePropagator } from '../../main/dj/propagation/dj-database-propagator';
import { SeratoMetadataWriterService } from '../../main/dj/propagation/serato-metadata-writer';
import { VirtualDJMetadataWriterService } from '../../main/dj/propagation/virtualdj-metadata-writer';
import { systemPlaces } from '../../main/dj/system-places';
import { virtualDjFolder } from '../sample-library/virtualdj-library';
import type { Figure, Row } from './row';
import { medianFigure, medianTime, timeHere } from './timing';

const RUNS = 3;
const TRACKS = 1000;

/** Compared with one reading of each file: it must not be read and written for every track. */
export const tagPropagation: Row[] = [
  {
    work: 'Carry a new genre of 1,000 tracks into Serato and VirtualDJ',
    limit: { timesBare: 30 },
    async measure({ home, collection }) {
      // The bench's home replaces that of the system, so the writers look for the libraries there.
      const places = () => ({ ...systemPlaces(), home });
      // Stands in for the backups, which would otherwise count in the time.
      const done = async () => ({ created: false });
      const collaborators = {
        detector: new DjAppDetector({ places }),
        backups: { ensureDailyBackupForApp: done, ensureDailySeratoSqliteBackup: done },
        places,
      };
      const propagator = new DjDatabasePropagator({
        virtualDj: new VirtualDJMetadataWriterService(collaborators),
        serato: new SeratoMetadataWriterService(collaborators),
      });
      // Spreads the tracks over the whole collection: with 85,000 the step is 85, and the paths
      // are those of tracks 0, 85, 170 and so on. It needs at least 1,000 tracks, as a step of 0
      // would repeat the first.
      const step = Math.floor(collection.tracks.length / TRACKS);
      const paths = Array.from({ length: TRACKS }, (_, number) => collection.tracks[number * step]?.filePath ?? '');
      const libraries = [join(home, '_Serato_', 'database V2'), join(virtualDjFolder(home), 'database.xml')];
      const bare = await medianTime(RUNS, async () => {
        for (const path of libraries) await readFile(path);
      });
      const figures: Figure[] = [];
      while (figures.length < RUNS) {
        // A new name for each run, so that no run finds its genre already written.
        const genre = [`Genre ${figures.length}`];
        const changes = paths.map((filePath) => ({ filePath, changes: { genre } }));
        const propagate = () =>
          Promise.all([propagator.propagateBatch('virtualdj', changes), propagator.propagateBatch('serato', changes)]);
        figures.push(await timeHere(propagate));
      }
      // `bare` must follow the spread, which brings an undefined one.
      return { ...medianFigure(figures), bare };
    },
  },
];
