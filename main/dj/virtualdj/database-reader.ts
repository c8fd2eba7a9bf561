import { readFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { isReadable } from '../../files/not-found';
import { logger } from '../../logger';
import { type SystemPlaces, systemPlaces } from '../system-places';
import { findLocations, type VirtualDJDatabaseLocation } from './database-locations';
import { readSong } from './read-song';
import { findTracks, songPlaces } from './song-places';
import { resolveStoredPath } from './stored-path';
import type { VirtualDJTrack } from './track';
import { parseXml } from './xml';

const CACHE_TTL_MS = 30_000;

/** Reads one "database.xml", that of a drive with its root. */
export class VirtualDJDatabaseReader {
  static #found: { locations: Promise<VirtualDJDatabaseLocation[]>; at: number } | undefined;

  readonly #path: string;
  readonly #volumePath: string | undefined;

  constructor(path: string, volumePath?: string) {
    this.#path = path;
    this.#volumePath = volumePath;
  }

  /** Looks again only after half a minute: asking all drives takes its time. */
  static findDatabases(places: SystemPlaces = systemPlaces()): Promise<VirtualDJDatabaseLocation[]> {
    const known = VirtualDJDatabaseReader.#found;
    if (known && Date.now() - known.at < CACHE_TTL_MS) return known.locations;
    const locations = findLocations(places);
    VirtualDJDatabaseReader.#found = { locations, at: Date.now() };
    return locations;
  }

  static clearCache(): void {
    VirtualDJDatabaseReader.#found = undefined;
  }

  exists(): Promise<boolean> {
    return isReadable(this.#path);
  }

  getDatabasePath(): string {
    return this.#path;
  }

  getMyListsPath(): string {
    return join(dirname(this.#path), 'MyLists');
  }

  /**
   * In the order of the file. What is damaged is passed over; only a file that is something else altogether fails. With a
   * file's name, many that cannot have it are left out: to read all of a big library takes seconds.
   */
  async readTracks(fileName = ''): Promise<VirtualDJTrack[]> {
    const bytes = await readFile(this.#path);
    if (!/^\ufeff?\s*</.test(bytes.toString('utf8', 0, 1000))) throw new Error(`${this.#path} is no XML file`);
    const word = longestWord(fileName);
    const tracks: VirtualDJTrack[] = [];
    for await (const group of songPlaces(bytes)) {
      for (const { start, end } of group) {
        if (word && !bytes.toString('latin1', start, end).toLowerCase().includes(word)) continue;
        const track = this.#readTrack(bytes.toString('utf8', start, end));
        if (track) tracks.push(track);
      }
    }
    if (tracks.length === 0) logger.debug('No songs found in VirtualDJ database');
    else if (!word) logger.info(`Parsed ${tracks.length} tracks from VirtualDJ database`);
    return tracks;
  }

  async readTrack(filePath: string): Promise<VirtualDJTrack | undefined> {
    const bytes = await readFile(this.#path);
    const [place] = (await findTracks(bytes, [filePath], this.#volumePath)).get(filePath) ?? [];
    return place && this.#readTrack(bytes.toString('utf8', place.start, place.end));
  }

  #readTrack(text: string): VirtualDJTrack | undefined {
    try {
      const [song] = parseXml(text);
      const track = song && readSong(song, text);
      if (track) track.filePath = resolveStoredPath(track.filePath, this.#volumePath);
      return track;
    } catch (error) {
      // One song that is beyond reading must not hide the others.
      logger.debug('Failed to parse song entry:', error);
      return undefined;
    }
  }
}

/** The longest run of plain letters and digits, which stands in every spelling and encoding of the name. */
function longestWord(name: string): string {
  const words = name.normalize().match(/[A-Za-z0-9]+/g) ?? [];
  return words.reduce((longest, word) => (word.length > longest.length ? word : longest), '').toLowerCase();
}
