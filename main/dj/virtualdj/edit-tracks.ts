import { Refusal } from '../../../common/refusal';
import { giveWay, inGroups } from '../../concurrency';
import { editFile } from '../../files/edit-file';
import type { VirtualDJDatabaseLocation } from './database-locations';
import { editSong, type TrackEdit } from './edit-song';
import { endOfSongs, findTracks, withTexts } from './song-places';
import { decodeBytes, encodeText } from './stray-bytes';

/** The paths of the tracks that were to be edited, by what became of them. */
export interface EditedTracks {
  edited: string[];
  missing: string[];
  /** Songs that stand in the database more than once: nobody knows which entry counts, so all stay as they are. */
  repeated: string[];
  /** Their entries make no sense. They stay as they are. */
  damaged: string[];
}

/**
 * Edits the tracks of one "database.xml" by their paths. However many they are, the file is read and written once, and
 * what no edit changes stays as it is to the byte. Rejects and leaves the file alone when it was cut off.
 */
export async function editTracks(
  { path: databasePath, volumePath }: Pick<VirtualDJDatabaseLocation, 'path' | 'volumePath'>,
  edits: ReadonlyMap<string, TrackEdit>,
): Promise<EditedTracks> {
  const result: EditedTracks = { edited: [], missing: [], repeated: [], damaged: [] };
  await editFile(databasePath, async (bytes) => {
    if (!bytes) throw new Refusal('virtualdj-gone', { path: databasePath });
    endOfSongs(bytes);
    const places = await findTracks(bytes, edits.keys(), volumePath);
    const texts = [];
    for (const group of inGroups([...edits], 100)) {
      for (const [path, edit] of group) {
        const [place, another] = places.get(path) ?? [];
        const text = place && !another ? decodeBytes(bytes.subarray(place.start, place.end)) : '';
        const edited = text && editSong(text, path, edit);
        result[another ? 'repeated' : !place ? 'missing' : edited ? 'edited' : 'damaged'].push(path);
        if (place && edited && edited !== text) texts.push({ place, text: encodeText(edited) });
      }
      await giveWay();
    }
    return texts.length > 0 ? withTexts(bytes, texts) : undefined;
  });
  return result;
}
