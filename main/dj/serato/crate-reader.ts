import { readFile } from 'node:fs/promises';
import { basename, join } from 'node:path';
import { listFolder } from '../../files/list-folder';
import { isReadable } from '../../files/not-found';
import { logger } from '../../logger';
import { seratoSubcratesPath } from './serato-folders';
import { SeratoTlvParser, textIn } from './tlv';

interface SeratoCrateData {
  name: string;
  /** The names of the parents and its own, joined by "/". */
  path: string;
  parentPath: string | null;
  sourceFile: string;
  /** As stored; `SeratoPaths` tells where the files may be. */
  trackPaths: string[];
}

/** Reads the crates of the Serato library in one folder. */
export class SeratoCrateReader {
  readonly #folder: string;

  constructor(volumePath: string) {
    this.#folder = seratoSubcratesPath(volumePath);
  }

  getSubcratesPath(): string {
    return this.#folder;
  }

  exists(): Promise<boolean> {
    return isReadable(this.#folder);
  }

  /** Every crate that can be read. */
  async readAllCrates(): Promise<SeratoCrateData[]> {
    if (!(await this.exists())) return [];
    const crates: SeratoCrateData[] = [];
    for (const file of await this.findCrateFiles()) {
      const crate = await this.readCrateFile(file);
      if (crate) crates.push(crate);
    }
    logger.info(`Read ${crates.length} crates from Serato`);
    return crates;
  }

  /** Fails when the folder cannot be listed: that is another thing than a folder without crates. */
  async findCrateFiles(): Promise<string[]> {
    const entries = await listFolder(this.#folder);
    return (
      entries
        // On drives that other systems read as well, macOS keeps a second file "._<name>" for what they have no place for.
        .filter((entry) => entry.isFile() && entry.name.endsWith('.crate') && !entry.name.startsWith('._'))
        .map(({ name }) => join(this.#folder, name))
    );
  }

  /** Null when the file cannot be read. Of a damaged one it has the tracks that still can be. */
  async readCrateFile(sourceFile: string): Promise<SeratoCrateData | null> {
    try {
      const trackPaths: string[] = [];
      const entries = new SeratoTlvParser(await readFile(sourceFile));
      while (entries.next()) {
        const path = entries.tag === 'otrk' ? textIn(entries, 'ptrk') : '';
        if (path) trackPaths.push(path);
      }
      return { ...parseHierarchyFromFilename(basename(sourceFile, '.crate')), sourceFile, trackPaths };
    } catch (error) {
      logger.warn(`Failed to parse crate file ${sourceFile}:`, error);
      return null;
    }
  }
}

/** "House%%Deep" is the crate Deep in the crate House. */
export function parseHierarchyFromFilename(baseName: string): Pick<SeratoCrateData, 'name' | 'path' | 'parentPath'> {
  const names = baseName.split('%%');
  return {
    name: names.at(-1) ?? '',
    path: names.join('/'),
    parentPath: names.length > 1 ? names.slice(0, -1).join('/') : null,
  };
}
