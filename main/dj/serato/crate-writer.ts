import { mkdir, open, stat } from 'node:fs/promises';
import { basename, join } from 'node:path';
import { type Failure, failureOf } from '../../../common/failures';
import { Refusal } from '../../../common/refusal';
import { editFile } from '../../files/edit-file';
import { readerOf } from '../../files/formats/read-at';
import { exists } from '../../files/not-found';
import { logger } from '../../logger';
import { SeratoBackupService } from '../backup/serato-backup-service';
import { type SystemPlaces, systemPlaces } from '../system-places';
import { readColumnTemplate } from './crate-columns';
import { seratoDatabasePath, seratoSubcratesPath } from './serato-folders';
import { pathKey, SeratoPaths } from './serato-paths';
import { containerEntry, type SeratoText, serializeEntries, type TextEnd, textEndIn, textEntry } from './tlv';
import { editTracks, type ListedEntry, type SeratoTrackList, type TrackListFormat } from './track-list';

interface SeratoWriteResult extends Partial<Failure> {
  success: boolean;
  /** The file was read back and holds what was written. */
  verified: boolean;
}

type SeratoCrateChange =
  /** Adds a track before the one at this place among the tracks, from 0, or at the end. */
  | { add: string; position?: number }
  | { remove: string }
  /** Gives the tracks with these paths others, all at once. None comes to stand in the crate twice. */
  | { replace: ReadonlyMap<string, string> };

interface SeratoCrateResult extends SeratoWriteResult {
  /** How many entries each change concerned: 0 for a track that is not there, or that is there already. */
  counts: number[];
}

interface ChangeOptions {
  /** For who has seen to the day's backup. */
  skipBackup?: boolean;
  /** What the backup is for. */
  reason?: string;
}

type Backups = Pick<SeratoBackupService, 'createBackup'>;

const LARGEST_CRATE = 10 * 1024 * 1024;
const LONGEST_VERSION = 1000;

/** Makes and changes crates of the Serato library in one folder. No operation fails: the answers tell. */
export class SeratoCrateWriter {
  readonly #volumePath: string;
  readonly #backups: Backups;
  readonly #places: SystemPlaces;
  readonly #paths: SeratoPaths;
  readonly #format: TrackListFormat;

  constructor(volumePath: string, backups: Backups = new SeratoBackupService(), places = systemPlaces()) {
    this.#volumePath = volumePath;
    this.#backups = backups;
    this.#places = places;
    this.#paths = new SeratoPaths(volumePath, places);
    this.#format = { pathTag: 'ptrk', keyOf: (path) => pathKey(this.#paths.toSeratoPath(path)) };
  }

  /** Makes any number of changes, in their order, with one reading and one writing of the crate. */
  async changeCrate(
    cratePath: string,
    changes: readonly SeratoCrateChange[],
    { skipBackup = false, reason = `Updating ${basename(cratePath)}` }: ChangeOptions = {},
  ): Promise<SeratoCrateResult> {
    const counts: number[] = [];
    const result = await answering(async () => {
      if (!skipBackup) await this.#backUp(reason);
      await refuseLargeCrate(cratePath);
      await editTracks(cratePath, this.#format, async (tracks) => {
        for (const change of changes) counts.push(await this.#change(tracks, change));
      });
    });
    return { ...result, counts };
  }

  /** Rejects when the crate cannot be read. */
  async hasTrack(cratePath: string, path: string): Promise<boolean> {
    const keys = await this.#paths.crateKeys(path);
    return editTracks(cratePath, this.#format, (tracks) => tracks.find(...keys).length > 0);
  }

  async updateTrackPath(
    cratePath: string,
    oldPath: string,
    newPath: string,
    skipBackup = false,
  ): Promise<SeratoWriteResult> {
    const options = { skipBackup, reason: `Updating track path in ${basename(cratePath)}` };
    const result = await this.changeCrate(cratePath, [{ replace: new Map([[oldPath, newPath]]) }], options);
    return hadNothingToDo(result) ? failed(new Refusal('track-path-unknown', { path: oldPath })) : result;
  }

  async removeTrack(cratePath: string, trackPath: string, skipBackup = false): Promise<SeratoWriteResult> {
    const options = { skipBackup, reason: `Removing track from ${basename(cratePath)}` };
    const result = await this.changeCrate(cratePath, [{ remove: trackPath }], options);
    return hadNothingToDo(result) ? failed(new Refusal('crate-without-track', { path: trackPath })) : result;
  }

  async addTrack(
    cratePath: string,
    trackPath: string,
    position?: number,
    skipBackup = false,
  ): Promise<SeratoWriteResult> {
    const options = { skipBackup, reason: `Adding track to ${basename(cratePath)}` };
    const result = await this.changeCrate(cratePath, [{ add: trackPath, position }], options);
    return hadNothingToDo(result) ? failed(new Refusal('in-crate-already', { path: trackPath })) : result;
  }

  /** Replaces a crate of that name. `parent` names all crates that it lies in, from the top, as in "House%%Deep". */
  async createCrate(name: string, trackPaths: readonly string[], parent?: string): Promise<SeratoWriteResult> {
    return answering(async () => {
      const fileName = crateFileName(name, parent);
      const folder = seratoSubcratesPath(this.#volumePath);
      const file = join(folder, fileName);
      if (await exists(file)) await this.#backUp(`Overwriting crate ${fileName}`);
      const textEnd = await textEndOn(this.#volumePath);
      const entries = [
        textEntry('vrsn', '1.0/Serato ScratchLive Crate', textEnd),
        ...trackPaths.map((path) => containerEntry('otrk', [textEntry(...this.#pathText(path), textEnd)])),
        ...(await readColumnTemplate(this.#volumePath, this.#places, textEnd)),
      ];
      // The folders above are not made. On a drive that was pulled, the crate would lie hidden when it returns.
      if (!(await exists(folder))) await mkdir(folder);
      await editFile(file, () => serializeEntries(entries));
      logger.info(`Created crate: ${fileName} with ${trackPaths.length} tracks`);
    });
  }

  async #change(tracks: SeratoTrackList, change: SeratoCrateChange): Promise<number> {
    const find = async (path: string) => tracks.find(...(await this.#paths.crateKeys(path)));
    if ('add' in change) {
      if ((await find(change.add)).length > 0) return 0;
      tracks.add([this.#pathText(change.add)], change.position);
      return 1;
    }
    if ('remove' in change) {
      const found = await find(change.remove);
      for (const track of found) tracks.remove(track);
      return found.length;
    }
    const found: { track: ListedEntry; newPath: string }[] = [];
    for (const [path, newPath] of change.replace)
      found.push(...(await find(path)).map((track) => ({ track, newPath })));
    for (const { track, newPath } of found) tracks.setTexts(track, [this.#pathText(newPath)]);
    for (const { newPath } of found) for (const twin of (await find(newPath)).slice(1)) tracks.remove(twin);
    return found.length;
  }

  #pathText(path: string): SeratoText {
    return ['ptrk', this.#paths.toSeratoPath(path)];
  }

  async #backUp(reason: string): Promise<void> {
    const backup = await this.#backups.createBackup(this.#volumePath, reason);
    if (!backup.success) throw new Refusal('no-backup', { reason: backup });
  }
}

/** Fails for a name that would lead to another folder or into another crate. */
export function crateFileName(name: string, parent?: string): string {
  const parents = parent ? parent.split('%%') : [];
  const names = [...parents, name];
  if (names.some((part) => part === '' || /[/\\\0]|%%/.test(part))) throw new Refusal('crate-name', { name });
  return `${names.join('%%')}.crate`;
}

/** As in the list of tracks that Serato keeps there. */
async function textEndOn(volumePath: string): Promise<TextEnd> {
  const file = await open(seratoDatabasePath(volumePath)).catch(() => undefined);
  try {
    return textEndIn(file ? await readerOf(file)(0, LONGEST_VERSION) : Buffer.alloc(0));
  } finally {
    await file?.close();
  }
}

async function refuseLargeCrate(path: string): Promise<void> {
  const { size } = await stat(path).catch((error) => {
    throw new Refusal('crate-file-away', { reason: error as Error });
  });
  if (size > LARGEST_CRATE) throw new Refusal('crate-too-large', { size });
}

function hadNothingToDo({ success, counts }: SeratoCrateResult): boolean {
  return success && counts.every((count) => count === 0);
}

async function answering(work: () => Promise<void>): Promise<SeratoWriteResult> {
  try {
    await work();
    return { success: true, verified: true };
  } catch (error) {
    logger.error('Failed to write a Serato crate:', error);
    return failed(error);
  }
}

function failed(error: unknown): SeratoWriteResult {
  return { success: false, verified: false, ...failureOf(error) };
}
