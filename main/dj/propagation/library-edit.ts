import nativePath from 'node:path';
import { SeratoDatabaseWriter } from '../serato/database-writer';
import type { SystemPlaces } from '../system-places';
import type { TrackEdit } from '../virtualdj/edit-song';
import { editTracks } from '../virtualdj/edit-tracks';
import type { DjMetadataUpdate, TrackUpdate } from './metadata-update';

/** What shall change in one library file of a DJ program. It can travel to a thread. */
export type LibraryEdit =
  /** The "database.xml" of the user, or that of a drive. */
  | { program: 'virtualdj'; path: string; volumePath?: string; updates: TrackUpdate[] }
  /** The "database V2" below a folder. */
  | { program: 'serato'; volumePath: string; places: Omit<SystemPlaces, 'path'>; updates: TrackUpdate[] };

export interface EditedLibrary {
  /** How many of its tracks were edited. */
  edited: number;
  /** The files whose entries there are damaged. */
  damaged: string[];
}

/** Reads and writes the file once. */
export async function makeLibraryEdit(edit: LibraryEdit): Promise<EditedLibrary> {
  if (edit.program === 'serato') {
    const places = { ...edit.places, path: nativePath };
    const changes = edit.updates.map(({ filePath, metadata: { stars, ...fields } }) => ({ update: filePath, fields }));
    const outcomes = await new SeratoDatabaseWriter(edit.volumePath, places).changeTracks(changes);
    return { edited: outcomes.filter((outcome) => outcome !== 'not found').length, damaged: [] };
  }
  const edits = new Map(edit.updates.map(({ filePath, metadata }) => [filePath, editOf(metadata)]));
  const { edited, damaged } = await editTracks(edit, edits);
  return { edited: edited.length, damaged };
}

function editOf(update: DjMetadataUpdate): TrackEdit {
  const { stars, year, bpm, key, remixer, ...texts } = update;
  return (track) => ({
    ...track,
    ...texts,
    ...('remixer' in update && { remix: remixer }),
    ...('key' in update && { tagKey: key }),
    // An empty text clears these as well.
    ...('year' in update && { year: Number(year) || undefined }),
    ...('bpm' in update && { tagBpm: Number(bpm) || undefined }),
    ...(stars !== undefined && { stars: stars > 0 ? Math.min(Math.max(Math.round(stars), 1), 5) : undefined }),
  });
}
