import { constants } from 'node:fs';
import { access } from 'node:fs/promises';
import { basename } from 'node:path';
import { type Failure, failureOf } from '../../../common/failures';
import { Refusal } from '../../../common/refusal';
import { logger } from '../../logger';
import { giveWay } from '../../long-work';
import { systemPlaces } from '../system-places';
import {
  buildMetadataEntries,
  createTrackEntry,
  fieldEntries,
  type SeratoDatabaseField,
  type SeratoDatabaseFields,
  type SeratoDatabaseInput,
  writtenFields,
} from './database-entries';
import { seratoDatabasePath } from './serato-folders';
import { pathKey, SeratoPaths } from './serato-paths';
import type { SeratoText } from './tlv';
import { editTracks, type ListedEntry, type SeratoTrackList } from './track-list';

type SeratoDatabaseChange =
  /** Lists the track with the tags of the library, or gives these tags to the entry that it has. */
  | { ensure: SeratoDatabaseInput }
  /** Sets these tags of a listed track and no others. */
  | { update: string; fields: SeratoDatabaseFields }
  | { remove: string };

type SeratoDatabaseOutcome = 'added' | 'changed' | 'unchanged' | 'removed' | 'not found';

interface SeratoDatabaseResult extends Partial<Failure> {
  success: boolean;
}

interface SeratoDatabaseUpdateResult extends SeratoDatabaseResult {
  fieldsWritten?: SeratoDatabaseField[];
}

const FORMAT = { pathTag: 'pfil', keyOf: pathKey };
const CHANGES_AT_ONCE = 500;

/** Changes "database V2", in which Serato lists the tracks that it knows on a volume. */
export class SeratoDatabaseWriter {
  readonly #path: string;
  readonly #paths: SeratoPaths;

  constructor(volumePath: string, places = systemPlaces()) {
    this.#path = seratoDatabasePath(volumePath);
    this.#paths = new SeratoPaths(volumePath, places);
  }

  getDatabasePath(): string {
    return this.#path;
  }

  /**
   * Makes any number of changes, in their order, with one reading and one writing of the file. Answers what became of
   * each. Fails, and changes nothing, when the file cannot be read or written or is damaged.
   */
  async changeTracks(changes: readonly SeratoDatabaseChange[]): Promise<SeratoDatabaseOutcome[]> {
    if (changes.length === 0) return [];
    await access(this.#path, constants.R_OK | constants.W_OK).catch(() => {
      throw new Refusal('serato-list-away', { path: this.#path });
    });
    return editTracks(this.#path, FORMAT, async (tracks) => {
      const outcomes: SeratoDatabaseOutcome[] = [];
      for (const change of changes) {
        outcomes.push(await this.#make(change, tracks));
        if (outcomes.length % CHANGES_AT_ONCE === 0) await giveWay();
      }
      return outcomes;
    });
  }

  /** Lists these tracks with the tags that the library has for them. Never fails: the answer tells. */
  async ensureTracksHaveMetadata(tracks: readonly SeratoDatabaseInput[]): Promise<SeratoDatabaseResult> {
    for (const { tags, filePath, id } of tracks) {
      if (tags) continue;
      const name = `${basename(filePath)}${id === undefined ? '' : ` (id=${id})`}`;
      logger.warn(`[ensureTracksHaveMetadata] track.tags is null for: ${name}, metadata will not be written`);
    }
    const changes = tracks.map((ensure) => ({ ensure }));
    const { outcomes, ...result } = await this.#tryToChange(changes, 'update Serato database V2 metadata');
    if (outcomes.some((outcome) => outcome !== 'unchanged'))
      logger.info(`Serato database V2 updated with metadata for ${tracks.length} tracks`);
    return result;
  }

  /** Takes these tracks off the list. Never fails: the answer tells. */
  async removeTracksFromDatabase(paths: readonly string[]): Promise<SeratoDatabaseResult> {
    const changes = paths.map((remove) => ({ remove }));
    const { outcomes, ...result } = await this.#tryToChange(changes, 'remove tracks from Serato database V2');
    const removed = outcomes.filter((outcome) => outcome === 'removed').length;
    if (removed > 0) logger.info(`Removed ${removed} track(s) from Serato database V2`);
    return result;
  }

  /** Sets some tags of one track. Never fails: the answer tells. */
  async updateTrackMetadata(filePath: string, fields: SeratoDatabaseFields): Promise<SeratoDatabaseUpdateResult> {
    const changes = [{ update: filePath, fields }];
    const { outcomes, ...result } = await this.#tryToChange(changes, 'update Serato database V2 metadata');
    const name = basename(filePath);
    if (outcomes[0] === 'not found')
      return { success: false, ...failureOf(new Refusal('not-in-serato-list', { name })) };
    if (!result.success) return result;
    const fieldsWritten = writtenFields(fields);
    logger.info(`Serato database V2 metadata updated for ${name}: ${fieldsWritten.join(', ')}`);
    return { success: true, fieldsWritten };
  }

  async #tryToChange(changes: readonly SeratoDatabaseChange[], doing: string) {
    try {
      return { success: true, outcomes: await this.changeTracks(changes) };
    } catch (error) {
      logger.warn(`Failed to ${doing}:`, error);
      return { success: false, ...failureOf(error), outcomes: [] };
    }
  }

  async #make(change: SeratoDatabaseChange, tracks: SeratoTrackList): Promise<SeratoDatabaseOutcome> {
    if ('ensure' in change) return this.#ensure(change.ensure, tracks);
    if ('remove' in change) return this.#remove(change.remove, tracks);
    const found = tracks.find(...(await this.#paths.databaseKeys(change.update)));
    return found.length > 0 ? setTexts(found, fieldEntries(change.fields), tracks) : 'not found';
  }

  async #ensure(track: SeratoDatabaseInput, tracks: SeratoTrackList): Promise<SeratoDatabaseOutcome> {
    const found = tracks.find(...(await this.#paths.databaseKeys(track.filePath)));
    if (found.length > 0) return setTexts(found, buildMetadataEntries(track.tags), tracks);
    tracks.add(createTrackEntry(track, this.#paths.toDatabasePath(track.filePath)));
    return 'added';
  }

  /** Entries of older versions under another form of the path go as well. */
  async #remove(path: string, tracks: SeratoTrackList): Promise<SeratoDatabaseOutcome> {
    const keys = await this.#paths.databaseKeys(path);
    const found = keys.flatMap((key) => tracks.find(key));
    for (const listed of found) tracks.remove(listed);
    return found.length > 0 ? 'removed' : 'not found';
  }
}

function setTexts(found: ListedEntry[], texts: SeratoText[], tracks: SeratoTrackList): SeratoDatabaseOutcome {
  const changed = found.filter((listed) => tracks.setTexts(listed, texts));
  return changed.length > 0 ? 'changed' : 'unchanged';
}
