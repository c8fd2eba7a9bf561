import { isUtf8 } from 'node:buffer';
import { readFile } from 'node:fs/promises';
import { dirname } from 'node:path';
import { type FailedAnswer, failureOf, toldAs } from '../../../common/failures';
import { editFile } from '../../files/edit-file';
import { editSong } from './edit-song';
import { endOfSongs, findTracks, withTexts } from './song-places';
import type { VirtualDJTrack } from './track';
import { serializeSong } from './write-song';
import { escapeXmlAttribute } from './xml';

export type WriteResult = { success: true } | FailedAnswer;

/**
 * Writes VirtualDJ's database as text. Edits of a database in use go through `editTracks`: it keeps the file from other
 * edits between reading and writing.
 */
export class VirtualDJXmlSerializer {
  readonly #includeDeclaration: boolean;

  constructor({ includeDeclaration = true } = {}) {
    this.#includeDeclaration = includeDeclaration;
  }

  serializeSong(track: VirtualDJTrack): string {
    return serializeSong(track);
  }

  generateDatabase(tracks: readonly VirtualDJTrack[], version = '8.5'): string {
    return [
      ...(this.#includeDeclaration ? ['<?xml version="1.0" encoding="UTF-8"?>'] : []),
      `<VirtualDJ_Database Version="${escapeXmlAttribute(version)}">`,
      ...tracks.map(serializeSong),
      '</VirtualDJ_Database>',
    ].join('\n');
  }

  /** The text of a database with a track as given, changed in its place or added at the end. Writes nothing. */
  async updateTrackInDatabase(
    databasePath: string,
    track: VirtualDJTrack,
  ): Promise<{ success: true; xml: string } | FailedAnswer> {
    try {
      const bytes = await readFile(databasePath);
      if (!isUtf8(bytes)) throw toldAs('left-damaged', 'Invalid database.xml: not written in UTF-8');
      const end = endOfSongs(bytes);
      // The database of a drive lies in a folder at the drive's root.
      const places = await findTracks(bytes, [track.filePath], dirname(dirname(databasePath)));
      const [place] = places.get(track.filePath) ?? [];
      const text = place
        ? editSong(bytes.toString('utf8', place.start, place.end), track.filePath, () => track)
        : `${serializeSong(track)}\n`;
      if (!text) throw toldAs('left-damaged', 'Malformed Song element in database.xml');
      const change = { place: place ?? { start: end, end }, text: Buffer.from(text) };
      return { success: true, xml: Buffer.concat(withTexts(bytes, [change])).toString() };
    } catch (error) {
      return failure(error);
    }
  }

  /** The old text or the new one is there at any moment, whole. */
  async atomicWrite(path: string, text: string): Promise<WriteResult> {
    try {
      await editFile(path, () => Buffer.from(text));
      return { success: true };
    } catch (error) {
      return failure(error);
    }
  }
}

function failure(error: unknown): FailedAnswer {
  return { success: false, ...failureOf(error) };
}
