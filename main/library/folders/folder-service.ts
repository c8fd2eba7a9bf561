import { resolve } from 'node:path';
import type { FolderInfo } from '../../../common/library';
import { Refusal } from '../../../common/refusal';
import type { Folder } from '../../database/tables/library';
import { asListed } from '../../files/as-listed';
import { isWithin } from '../../files/paths';
import { inBackground } from '../../in-background';
import { jobs, StoppedError } from '../../jobs';
import type { LaterFeatures } from '../../later-features';
import { logger } from '../../logger';
import type { FolderScanner } from '../scan/folder-scan';
import type { MetadataScanner } from '../scan/metadata-scanner';
import type { TrackRepository } from '../tracks/track-repository';
import type { VolumeDetectionService } from '../volumes/volume-detection-service';
import type { FolderRepository, FolderWithVolume } from './folder-repository';

interface Collaborators {
  folders: FolderRepository;
  tracks: Pick<TrackRepository, 'removeTracksByFolder'>;
  volumes: { detection: Pick<VolumeDetectionService, 'findVolumeOf'> };
  folderScanner: Pick<FolderScanner, 'scanFolder' | 'whileStopped'>;
  metadataScanner: Pick<MetadataScanner, 'startScanning'>;
  later: Pick<LaterFeatures, 'writeEditsOf'>;
}

export type AddedFolder = FolderWithVolume & Pick<FolderInfo, 'onlineOnly'>;

/** Brings music folders into the library and takes them out. None of them lies within another. */
export class FolderService {
  readonly #library: Collaborators;
  /** A big folder takes seconds to go. Whoever adds it again meanwhile waits for that. */
  #removals: Promise<unknown> = Promise.resolve();

  constructor(library: Collaborators) {
    this.#library = library;
  }

  /**
   * One after the other, so that each sees those before it. Folders within one that is in the library are left out; it
   * fails when these are all.
   */
  async addFolders(paths: string[]): Promise<AddedFolder[]> {
    const chosen = deduplicateNestedPaths(await Promise.all(paths.map((path) => asListed(resolve(path)))));
    const added: AddedFolder[] = [];
    for (const path of chosen) {
      const folder = await this.addFolder(path);
      if (folder) added.push(folder);
    }
    const [first] = chosen;
    if (first && added.length === 0) throw new Refusal('part-of', { path: this.#findParent(first)?.path ?? first });
    return added;
  }

  /**
   * Adds a folder with its files, or answers before they are found. Null when it lies within a folder that is in the
   * library.
   */
  async addFolder(path: string, files: 'with files' | 'files later' = 'with files'): Promise<AddedFolder | null> {
    const { folders, volumes } = this.#library;
    const folderPath = resolve(path);
    const start = Date.now();
    await this.#removals;
    const volume = await volumes.detection.findVolumeOf(folderPath);
    const stored = folders.getAllFolders();
    const known = stored.find((folder) => isSamePath(folder.path, folderPath));
    if (known) return known;
    const parent = this.#findParent(folderPath);
    if (parent) {
      logger.info(`Skipping ${folderPath} — parent folder already exists: ${parent.path}`);
      return null;
    }
    if (volume) logger.info(`Linking folder to volume: ${folderPath} -> ${volume.volumeName} (${volume.mountPath})`);
    const children = stored.filter((child) => isChildPath(child.path, folderPath));
    const folder = folders.addFolder(folderPath, volume?.id, children);
    let onlineOnly: number | undefined;
    if (files === 'files later') inBackground(`discovering tracks in ${path}`, () => this.#discoverTracks(folder));
    else onlineOnly = await this.#discoverTracks(folder);
    logger.info(`⏱ addFolder COMPLETE: ${Date.now() - start}ms total — ${folderPath}`);
    return { ...folder, isVolumeOnline: volume?.isOnline ?? true, onlineOnly };
  }

  /** Takes a folder and its tracks out of the library. The files stay, and deleted ones can still be restored. */
  removeFolder(id: number): Promise<boolean> {
    const { folders, tracks, folderScanner, later } = this.#library;
    const remove = async (signal: AbortSignal) => {
      // With its tracks, the library forgets what was still to come into their files.
      await later.writeEditsOf?.(id, signal);
      await tracks.removeTracksByFolder(id);
      return folders.removeFolder(id);
    };
    const removal = jobs.run((signal) => folderScanner.whileStopped(id, () => remove(signal)));
    this.#removals = Promise.allSettled([this.#removals, removal]);
    return removal;
  }

  /** Libraries of earlier versions can hold folders within folders. They become part of the outermost one. */
  removeNestedFolders(): void {
    const { folders } = this.#library;
    const stored = folders.getAllFolders();
    const removed = stored.filter((folder) => {
      const parents = stored.filter(({ path }) => isChildPath(folder.path, path));
      const [outermost] = parents.sort((one, other) => one.path.length - other.path.length);
      if (outermost) folders.foldInto(folder, outermost);
      return outermost !== undefined;
    });
    if (removed.length === 0) return;
    logger.info(`Removed ${removed.length} nested folder(s): ${removed.map(({ path }) => path).join(', ')}`);
  }

  #findParent(path: string): Folder | undefined {
    return this.#library.folders.getAllFolders().find((folder) => isChildPath(path, folder.path));
  }

  /**
   * A folder that cannot be read now stays in the library: the next scan tries again. Yields how many songs were left out,
   * since they are only online.
   */
  async #discoverTracks({ id, path }: Folder): Promise<number | undefined> {
    let onlineOnly: number | undefined;
    try {
      onlineOnly = (await this.#library.folderScanner.scanFolder(id, path)).onlineOnly || undefined;
    } catch (error) {
      if (error instanceof StoppedError) throw error;
      logger.error(`Error discovering tracks in ${path}:`, error);
    }
    inBackground('reading tags', () => this.#library.metadataScanner.startScanning());
    return onlineOnly;
  }
}

/** The paths that lie in none of the others. */
export function deduplicateNestedPaths(paths: string[]): string[] {
  const kept: string[] = [];
  for (const path of [...paths].sort((one, other) => one.length - other.length)) {
    if (!kept.some((parent) => isWithin(parent, path))) kept.push(path);
  }
  return kept;
}

/** File systems give names back in another Unicode form than they were written in. */
const isSamePath = (one: string, other: string) => one.normalize() === other.normalize();
const isChildPath = (child: string, parent: string) => !isSamePath(child, parent) && isWithin(parent, child);
