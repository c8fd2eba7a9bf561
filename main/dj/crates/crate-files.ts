import { stat } from 'node:fs/promises';
import type { DjProgramSlug } from '../../../common/dj';
import { errorOf, type Failure } from '../../../common/failures';
import { Refusal } from '../../../common/refusal';
import type { Track } from '../../database/tables/library';
import { askDrive } from '../../files/drive-calls';
import { exists } from '../../files/not-found';
import type { Drives } from '../../library/volumes/drives';
import { type DjBackupCoordinator, extractVirtualDJBasePath } from '../backup/backup-coordinator';
import { SeratoCrateWriter } from '../serato/crate-writer';
import type { SystemPlaces } from '../system-places';
import { VirtualDJPlaylistWriter } from '../virtualdj/playlist-writer';
import { extractVolumePath } from './crate-repository';

export type CrateTrack = Pick<Track, 'id' | 'filePath' | 'tags' | 'createdAt'>;

export type CrateChange = { add: CrateTrack } | { remove: CrateTrack } | { replace: CrateTrack; by: CrateTrack };

interface WriteAnswer extends Partial<Failure> {
  success: boolean;
  counts: number[];
}

/** Changes the files in which Serato and VirtualDJ keep their crates and playlists, after the day's backup. */
export class CrateFiles {
  readonly #backups: Pick<DjBackupCoordinator, 'ensureDailyBackup'>;
  readonly #drives: Pick<Drives, 'isReplaced'>;
  readonly #places: () => SystemPlaces;

  constructor(
    backups: Pick<DjBackupCoordinator, 'ensureDailyBackup'>,
    drives: Pick<Drives, 'isReplaced'>,
    places: () => SystemPlaces,
  ) {
    this.#backups = backups;
    this.#drives = drives;
    this.#places = places;
  }

  /** Sticks are often named alike, and so are their crates: another one's are not those that the library knows. */
  async isThere(path: string): Promise<boolean> {
    return (await exists(path)) && !(await this.#drives.isReplaced(path));
  }

  /** Backs up the library that a file belongs to. Rejects when that fails: then nothing there may be changed. */
  async backUp(djAppSlug: DjProgramSlug, sourceFilePath: string): Promise<void> {
    await this.#refuseOtherDrive(sourceFilePath);
    const volumePath = extractVolumePath(sourceFilePath);
    await this.#backups.ensureDailyBackup([{ djAppSlug, sourceFilePath, volumePath }]);
  }

  /**
   * Answers whether there was anything to do: a track may not be there, or be there already. Rejects, and changes nothing,
   * when the file cannot be read or written.
   */
  async change(program: 'serato' | 'virtualdj', file: string, change: CrateChange): Promise<boolean> {
    await this.backUp(program, file);
    const answer = await (program === 'serato' ? this.#changeCrate(file, change) : this.#changePlaylist(file, change));
    if (!answer.success) throw errorOf(answer);
    return answer.counts.some((count) => count > 0);
  }

  /** Whether a Serato crate lists a track. Rejects when its file cannot be read. */
  isInCrate(file: string, { filePath }: CrateTrack): Promise<boolean> {
    return new SeratoCrateWriter(extractVolumePath(file), undefined, this.#places()).hasTrack(file, filePath);
  }

  /** Makes a Serato crate that is not there yet. `parent` names all crates that it lies in, as in "House%%Deep". */
  async create(volume: string, name: string, parent: string | undefined, tracks: readonly CrateTrack[]): Promise<void> {
    await this.#refuseOtherDrive(volume);
    const writer = new SeratoCrateWriter(volume, undefined, this.#places());
    const paths = tracks.map(({ filePath }) => filePath);
    const answer = await writer.createCrate(name, paths, parent);
    if (!answer.success) throw errorOf(answer);
  }

  async #refuseOtherDrive(path: string): Promise<void> {
    if (await this.#drives.isReplaced(path)) throw new Refusal('drive-away', { path });
  }

  #changeCrate(file: string, change: CrateChange): Promise<WriteAnswer> {
    const writer = new SeratoCrateWriter(extractVolumePath(file), undefined, this.#places());
    const options = { skipBackup: true };
    if ('add' in change) return writer.changeCrate(file, [{ add: change.add.filePath }], options);
    if ('remove' in change) return writer.changeCrate(file, [{ remove: change.remove.filePath }], options);
    const newPaths = new Map([[change.replace.filePath, change.by.filePath]]);
    return writer.changeCrate(file, [{ replace: newPaths }], options);
  }

  async #changePlaylist(file: string, change: CrateChange): Promise<WriteAnswer> {
    const writer = new VirtualDJPlaylistWriter(extractVirtualDJBasePath(file));
    if ('add' in change) return writer.changePlaylist(file, [{ add: await playlistSong(change.add) }], true);
    if ('remove' in change) return writer.changePlaylist(file, [{ remove: change.remove.filePath }], true);
    const by = await playlistSong(change.by);
    return writer.changePlaylist(file, [{ replace: change.replace.filePath, by }], true);
  }
}

async function playlistSong({ filePath: path, tags }: CrateTrack) {
  // VirtualDJ finds out the size by itself when it is not known.
  const { size: fileSize } = await askDrive(path, () => stat(path)).catch(() => ({ size: 0 }));
  return { path, fileSize, artist: tags?.artist?.join(', '), title: tags?.title };
}
