import { readFile } from 'node:fs/promises';
import { basename, join } from 'node:path';
import { type FolderEntry, listFolder } from '../../files/list-folder';
import { isReadable } from '../../files/not-found';
import { logger } from '../../logger';
import { Attributes } from './attributes';
import { parseXml, type XmlElement } from './xml';

interface VirtualDJPlaylistData {
  name: string;
  /** The names of the folders above it and its own, with "/" between them. */
  path: string;
  parentPath: string | null;
  sourceFile: string;
  trackPaths: string[];
  /** A rule that finds its songs, instead of a list of them. */
  isFilterFolder: boolean;
  filter?: string;
}

export const PLAYLIST_EXTENSION = '.vdjfolder';

/** Reads the playlists of one "MyLists" folder, whose folders group them. */
export class VirtualDJPlaylistReader {
  readonly #folder: string;

  constructor(myListsPath: string) {
    this.#folder = myListsPath;
  }

  exists(): Promise<boolean> {
    return isReadable(this.#folder);
  }

  getMyListsPath(): string {
    return this.#folder;
  }

  /** All but those that are only a rule. A playlist follows on those that the folders above it belong to. */
  async readAllPlaylists(): Promise<VirtualDJPlaylistData[]> {
    if (!(await this.exists())) {
      logger.debug('MyLists folder does not exist');
      return [];
    }
    const playlists: VirtualDJPlaylistData[] = [];
    for await (const { file, parentPath } of playlistFiles(this.#folder)) {
      const playlist = await this.readPlaylistFile(file, parentPath);
      if (playlist && !playlist.isFilterFolder) playlists.push(playlist);
    }
    logger.info(`Found ${playlists.length} VirtualDJ playlists`);
    const depthOf = ({ path }: VirtualDJPlaylistData) => path.split('/').length;
    return playlists.sort((a, b) => depthOf(a) - depthOf(b));
  }

  /** Null when the file cannot be read as a playlist. */
  async readPlaylistFile(file: string, parentPath = ''): Promise<VirtualDJPlaylistData | null> {
    try {
      const root = parseXml(await readFile(file, 'utf8')).find(({ name }) => name === 'VirtualFolder');
      if (!root || (!root.attributes.trim() && root.children.length === 0)) {
        logger.debug(`Invalid playlist format: ${file}`);
        return null;
      }
      const name = basename(file, PLAYLIST_EXTENSION);
      const rule = root.children.find((child) => child.name === 'FilterFolder');
      return {
        name,
        path: parentPath ? `${parentPath}/${name}` : name,
        parentPath: parentPath || null,
        sourceFile: file,
        trackPaths: songsOf(root).flatMap((song) => new Attributes(song).text('path') ?? []),
        isFilterFolder: rule !== undefined,
        filter: rule && new Attributes(rule).text('Filter'),
      };
    } catch (error) {
      logger.debug(`Failed to read playlist file ${file}:`, error);
      return null;
    }
  }

  async getAllPlaylistFiles(): Promise<string[]> {
    const files: string[] = [];
    for await (const { file } of playlistFiles(this.#folder)) files.push(file);
    return files;
  }
}

/** Some programs write the names of songs in other letters. */
export const isSong = ({ name }: XmlElement): boolean => name.toLowerCase() === 'song';

/** The songs of a playlist's root. One that was left open seems to hold those behind it, but they are its equals. */
export function songsOf(root: XmlElement): XmlElement[] {
  const songs: XmlElement[] = [];
  const rest = root.children.toReversed();
  for (let next = rest.pop(); next; next = rest.pop()) {
    if (!isSong(next)) continue;
    const { children, contentStart } = next;
    songs.push(children.some(isSong) ? { ...next, end: contentStart, isClosed: false, children: [] } : next);
    for (const child of children.toReversed()) rest.push(child);
  }
  return songs;
}

async function* playlistFiles(folder: string, parentPath = ''): AsyncGenerator<{ file: string; parentPath: string }> {
  let entries: FolderEntry[] = [];
  try {
    entries = await listFolder(folder);
  } catch (error) {
    logger.debug(`Failed to scan directory ${folder}:`, error);
  }
  // On drives that other systems read as well, macOS keeps a second file "._<name>" for what they have no place for.
  for (const entry of entries.filter(({ name }) => !name.startsWith('._'))) {
    const path = join(folder, entry.name);
    if (entry.isDirectory()) yield* playlistFiles(path, parentPath ? `${parentPath}/${entry.name}` : entry.name);
    else if (entry.isFile() && entry.name.endsWith(PLAYLIST_EXTENSION)) yield { file: path, parentPath };
  }
}
