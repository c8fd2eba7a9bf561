import { toldAs } from '../../../common/failures';
import { Refusal } from '../../../common/refusal';
import { editFile } from '../../files/edit-file';
import { giveWay } from '../../long-work';
import {
  containerEntry,
  decodeUtf16BE,
  isIntact,
  parseEntries,
  type SeratoText,
  type SeratoTlvEntry,
  SeratoTlvParser,
  serializeEntries,
  type TextEnd,
  textEndIn,
  textEntry,
  textIn,
} from './tlv';

const ENTRIES_AT_ONCE = 2000;

/** How a kind of file names its tracks. */
export interface TrackListFormat {
  /** The part of a track's entry that holds its path. */
  pathTag: string;
  /** Every spelling of one path has the same key. */
  keyOf(storedPath: string): string;
}

/** An entry at its place in the file. */
export interface ListedEntry {
  entry: SeratoTlvEntry;
  /** Only tracks with a path have one, until they are removed. */
  key?: string;
  isRemoved?: boolean;
}

/**
 * A crate or "database V2" while its tracks are being changed. They are found by path at any moment, also those that
 * came a moment ago. What no change names stays where it is, byte for byte.
 */
export class SeratoTrackList {
  isChanged = false;
  readonly #format: TrackListFormat;
  readonly #textEnd: TextEnd;
  readonly #listed: ListedEntry[] = [];
  readonly #byKey = new Map<string, ListedEntry[]>();

  private constructor(format: TrackListFormat, textEnd: TextEnd) {
    this.#format = format;
    this.#textEnd = textEnd;
  }

  /** Fails for a damaged file: whatever cannot be read of it would be missing in the one that is written. */
  static async parse(bytes: Buffer, format: TrackListFormat): Promise<SeratoTrackList> {
    const list = new SeratoTrackList(format, textEndIn(bytes));
    const parser = new SeratoTlvParser(bytes);
    let isWhole = bytes.length > 0;
    while (parser.next()) {
      isWhole &&= isIntact(parser);
      list.#listed.push(list.#index({ entry: parser.entry }));
      if (list.#listed.length % ENTRIES_AT_ONCE === 0) await giveWay();
    }
    if (!isWhole || !parser.isWhole) throw new Refusal('left-damaged');
    return list;
  }

  /** The tracks of the first key that has any. */
  find(...keys: string[]): ListedEntry[] {
    for (const key of keys) {
      const tracks = this.#byKey.get(key)?.filter((listed) => listed.key === key);
      if (tracks?.length) return tracks;
    }
    return [];
  }

  /** Puts a track before the one that now has this number among the tracks, from 0, or at the very end. */
  add(texts: readonly SeratoText[], number = -1): void {
    const listed = this.#index({ entry: containerEntry('otrk', texts.map(this.#toEntry)) });
    const follower = number < 0 ? undefined : this.#listed.filter(isTrack)[number];
    if (follower) this.#listed.splice(this.#listed.indexOf(follower), 0, listed);
    else this.#listed.push(listed);
    this.isChanged = true;
  }

  /** Gives a track these texts, in the places of its old ones or behind all others. False when it has them already. */
  setTexts(listed: ListedEntry, texts: readonly SeratoText[]): boolean {
    const content = parseEntries(listed.entry.data);
    let isChanged = false;
    for (const text of texts.map(this.#toEntry)) {
      const place = content.findIndex(({ tag }) => tag === text.tag);
      const old = content[place];
      // The same text can be stored with and without a zero at its end.
      if (old && decodeUtf16BE(old.data) === decodeUtf16BE(text.data)) continue;
      content.splice(old ? place : content.length, 1, text);
      isChanged = true;
    }
    if (!isChanged) return false;
    listed.entry = containerEntry('otrk', content);
    this.#index(listed);
    this.isChanged = true;
    return true;
  }

  remove(listed: ListedEntry): void {
    listed.isRemoved = true;
    listed.key = undefined;
    this.isChanged = true;
  }

  serialize(): Buffer[] {
    const entries = this.#listed.flatMap(({ entry, isRemoved }) => (isRemoved ? [] : entry));
    if (entries.length === 0) throw toldAs('not-verified', 'Verification failed: empty parsed result');
    return serializeEntries(entries);
  }

  readonly #toEntry = ([tag, text]: SeratoText) => textEntry(tag, text, this.#textEnd);

  #index(listed: ListedEntry): ListedEntry {
    const path = isTrack(listed) ? textIn(listed.entry, this.#format.pathTag) : '';
    listed.key = path ? this.#format.keyOf(path) : undefined;
    if (listed.key === undefined) return listed;
    const tracks = this.#byKey.get(listed.key);
    if (!tracks) this.#byKey.set(listed.key, [listed]);
    else if (!tracks.includes(listed)) tracks.push(listed);
    return listed;
  }
}

function isTrack({ entry, isRemoved }: ListedEntry): boolean {
  return entry.tag === 'otrk' && !isRemoved;
}

/** Changes the tracks of one file, which is read once, and written once when anything changed. */
export async function editTracks<Result>(
  path: string,
  format: TrackListFormat,
  change: (tracks: SeratoTrackList) => Result | Promise<Result>,
): Promise<Result> {
  let result!: Result;
  await editFile(path, async (content) => {
    if (!content) throw new Refusal('list-gone', { path });
    const tracks = await SeratoTrackList.parse(content, format);
    result = await change(tracks);
    return tracks.isChanged ? tracks.serialize() : undefined;
  });
  return result;
}
