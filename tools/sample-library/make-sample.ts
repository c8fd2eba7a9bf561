import { mkdirSync } from 'node:fs';
import { join } from 'node:path';
import { Chance } from './chance';
import { fillFolders, type SampleTrack } from './collection';
import { fillCrates, type SampleCrate } from './crates';
import { writeDjayLibraries } from './djay-library';
import { makeNewMusic } from './new-music';
import { writeSeratoLibrary } from './serato-library';
import { playSessions, type SampleSession } from './sessions';
import { writeVirtualDjLibrary } from './virtualdj-library';
import { writeDatabase } from './write-database';

export interface Sample {
  /** Becomes the application's home, with its data in the folder `data`. */
  home: string;
  tracks: number;
  seed: number;
  /** One for every two hundred tracks, and no fewer than thirty, if nothing else is said. */
  crates?: number;
  /** Two for every track. */
  plays?: number;
}

/** The music of a DJ who has collected, prepared and played for years. */
export interface DjCollection {
  tracks: SampleTrack[];
  crates: SampleCrate[];
  sessions: SampleSession[];
}

export async function makeSample(sample: Sample): Promise<void> {
  mkdirSync(join(sample.home, 'data'), { recursive: true });
  await makeNewMusic(join(sample.home, 'Music', 'New Music'), sample.seed);
  if (sample.tracks > 0) makeLibraries(sample);
}

/** The collection's files, and the libraries that the application and the DJ programs have of them. */
export function makeLibraries({ home, tracks: count, seed, crates, plays }: Sample): DjCollection {
  const chance = new Chance(seed);
  const tracks = fillFolders(chance, count, home);
  const collection = {
    tracks,
    crates: fillCrates(chance, tracks, crates ?? Math.max(30, Math.ceil(count / 200))),
    sessions: playSessions(chance, tracks, plays ?? 2 * count),
  };
  const asKnownTo = (program: SampleSession['program']) => ({
    ...collection,
    sessions: collection.sessions.filter((session) => session.program === program),
  });
  writeDatabase(home, chance, asKnownTo('serato'));
  writeSeratoLibrary(home, asKnownTo('serato'));
  writeVirtualDjLibrary(home, asKnownTo('virtualdj'));
  writeDjayLibraries(home, asKnownTo('djay'));
  return collection;
}
