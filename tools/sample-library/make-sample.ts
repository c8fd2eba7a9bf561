import { mkdirSync } from 'node:fs';
import { join } from 'node:path';
import { makeNewMusic } from './new-music';
import { writeDatabase } from './write-database';

export interface Sample {
  /** Becomes the application's home, with its data in the folder `data`. */
  home: string;
  tracks: number;
  seed: number;
}

export async function makeSample(sample: Sample): Promise<void> {
  mkdirSync(join(sample.home, 'data'), { recursive: true });
  await makeNewMusic(join(sample.home, 'Music', 'New Music'), sample.seed);
  if (sample.tracks > 0) writeDatabase(sample);
}
