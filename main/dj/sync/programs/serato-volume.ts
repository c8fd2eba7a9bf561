import { basename } from 'node:path';
import { logger } from '../../../logger';
import { parseHierarchyFromFilename, SeratoCrateReader } from '../../serato/crate-reader';
import { SeratoPaths } from '../../serato/serato-paths';
import type { ProgramCrate } from '../import/crate-import';
import { getFileMtime } from '../import/imported-files';
import type { DjTrackMatcher } from '../import/track-matcher';

export interface SeratoCrate extends ProgramCrate {
  /** As the crate has them. None when it cannot be read. */
  readPaths(): Promise<string[] | undefined>;
}

/** The crates and paths of one Serato library. */
export class SeratoVolume {
  readonly #reader: SeratoCrateReader;
  readonly #paths: SeratoPaths;
  readonly #matcher: DjTrackMatcher;
  readonly #found = new Map<string, number | undefined>();

  constructor(folder: string, matcher: DjTrackMatcher) {
    this.#reader = new SeratoCrateReader(folder);
    this.#paths = new SeratoPaths(folder);
    this.#matcher = matcher;
  }

  get cratesFolder(): string {
    return this.#reader.getSubcratesPath();
  }

  /** First the file on this library's own drive: another drive can hold the same folders. */
  readonly findTrack = (stored: string): number | undefined => {
    if (this.#found.has(stored)) return this.#found.get(stored);
    const places = this.#paths.toAbsolutePaths(stored);
    const id =
      firstOf(places, (path) => this.#matcher.findTrackAt(path)) ??
      firstOf([...places, stored], (path) => this.#matcher.findMatchingTrack(path));
    this.#found.set(stored, id);
    return id;
  };

  /** None when the folder cannot be listed, which says nothing about the crates. */
  async listCrates(): Promise<SeratoCrate[] | undefined> {
    if (!(await this.#reader.exists())) return undefined;
    try {
      return (await this.#reader.findCrateFiles()).map((file) => this.#toCrate(file));
    } catch (error) {
      logger.warn('Could not check crate files:', error);
      return undefined;
    }
  }

  #toCrate(sourceFile: string): SeratoCrate {
    let reading: ReturnType<SeratoCrateReader['readCrateFile']> | undefined;
    let readVersion: number | undefined;
    // A song that was replaced in the crate while others were imported must not come back into it.
    const readPaths = async () => {
      const version = (await getFileMtime(sourceFile))?.getTime();
      if (version !== readVersion) reading = undefined;
      readVersion = version;
      reading ??= this.#reader.readCrateFile(sourceFile);
      return (await reading)?.trackPaths;
    };
    const readTracks = async () => (await readPaths())?.map(this.findTrack);
    return { ...parseHierarchyFromFilename(basename(sourceFile, '.crate')), sourceFile, readPaths, readTracks };
  }
}

function firstOf(paths: string[], find: (path: string) => number | undefined): number | undefined {
  for (const path of paths) {
    const id = find(path);
    if (id !== undefined) return id;
  }
  return undefined;
}
