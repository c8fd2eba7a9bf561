import { readFile, stat } from 'node:fs/promises';
import { isReadable } from '../../files/not-found';
import { logger } from '../../logger';
import { giveWay } from '../../long-work';
import { seratoDatabasePath } from './serato-folders';
import { SeratoTlvParser } from './tlv';

interface SeratoDatabaseTrack {
  /** As stored; `SeratoPaths` tells where the file may be. */
  filePath: string;
  fileType?: string;
  title?: string;
  artist?: string;
  album?: string;
  dateAdded?: Date;
}

const ENTRIES_AT_ONCE = 2000;

/** Reads "database V2", in which Serato lists the tracks that it knows on a volume. */
export class SeratoDatabaseReader {
  readonly #path: string;

  constructor(volumePath: string) {
    this.#path = seratoDatabasePath(volumePath);
  }

  getDatabasePath(): string {
    return this.#path;
  }

  exists(): Promise<boolean> {
    return isReadable(this.#path);
  }

  /** Null when it cannot be told. */
  async getModifiedTime(): Promise<Date | null> {
    return stat(this.#path).then(
      ({ mtime }) => mtime,
      () => null,
    );
  }

  /** Every track that can be read, in the order of the file. Fails when the file itself cannot be read. */
  async readTracks(): Promise<SeratoDatabaseTrack[]> {
    const tracks: SeratoDatabaseTrack[] = [];
    const entries = new SeratoTlvParser(await readFile(this.#path));
    for (let count = 1; entries.next(); count++) {
      const track = entries.tag === 'otrk' ? parseTrackEntry(entries.data) : undefined;
      if (track?.filePath) tracks.push(track);
      if (count % ENTRIES_AT_ONCE === 0) await giveWay();
    }
    logger.info(`Read ${tracks.length} tracks from Serato database`);
    return tracks;
  }
}

function parseTrackEntry(content: Buffer): SeratoDatabaseTrack {
  const track: SeratoDatabaseTrack = { filePath: '' };
  const parts = new SeratoTlvParser(content);
  while (parts.next()) {
    const { tag } = parts;
    if (tag === 'pfil' || tag === 'ptrk') track.filePath ||= parts.text;
    else if (tag === 'ttyp') track.fileType = parts.text;
    else if (tag === 'tsng') track.title = parts.text;
    else if (tag === 'tart') track.artist = parts.text;
    else if (tag === 'talb') track.album = parts.text;
    else if (tag === 'uadd' && parts.data.length >= 4) track.dateAdded = new Date(parts.data.readUInt32BE() * 1000);
  }
  return track;
}
