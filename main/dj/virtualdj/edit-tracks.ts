import { Refusal } from '../../../common/refusal';
import { editFile } from '../../files/edit-file';
import { giveWay, inGroups } from '../../long-work';
import type { VirtualDJDatabaseLocation } from './database-locations';
import { editSong, type TrackEdit } from './edit-song';
import { endOfSongs, findTracks, withTexts } from './song-places';
import { decodeBytes, encodeText } from './stray-bytes';

/** The paths of the tracks that were to be edited, by what became of them. */
export interface EditedTracks {
  edited: string[];
  missing: string[];
  /** An entry of theirs makes no sense. It stays as it is. */
  damaged: string[];
}

/**
 * Edits the tracks of one "database.xml" by their paths, in every entry that they have there: nobody knows which one
 * VirtualDJ shows. However many they are, the file is read and written once, and what no edit changes stays as it is to
 * the byte. Rejects and leaves the file alone when it was cut off.
 */
export async function editTracks(
  { path: databasePath, volumePath }: Pick<VirtualDJDatabaseLocation, 'path' | 'volumePath'>,
  edits: ReadonlyMap<string, TrackEdit>,
): Promise<EditedTracks> {
  const result: EditedTracks = { edited: [], missing: [], damaged: [] };
  await editFile(databasePath, async (bytes) => {
    if (!bytes) throw new Refusal('virtualdj-gone', { path: databasePath });
    endOfSongs(bytes);
    const places = await findTracks(bytes, edits.keys(), volumePath);
    const texts = [];
    for (const group of inGroups([...edits], 100)) {
      for (const [path, edit] of group) {
        const entries = places.get(path) ?? [];
        let isDamaged = false;
        for (const place of entries) {
          const text = decodeBytes(bytes.subarray(place.start, place.end));
          const edited = editSong(text, path, edit);
          if (!edited) isDamaged = true;
          else if (edited !== text) texts.push({ place, text: encodeText(edited) });
        }
        result[entries.length === 0 ? 'missing' : isDamaged ? 'damaged' : 'edited'].push(path);
      }
      await giveWay();
    }
    return texts.length > 0 ? withTexts(bytes, texts) : undefined;
  });
  return result;
}
