/*
 * Turns the binary fields of djay's library into markers, colours and song data. The first bytes
 * of a blob decide how it is parsed; a keyed archive then has its references resolved, and the
 * plain values that result are searched for fields under several possible names. Presets and media
 * items share the reading of markers, which needs the path of the track to correct the times.
 * Bytes that cannot be understood give an empty preset or no item, and are logged. The decoder
 * keeps nothing between calls, but loading the module sets the property list parser's size limit
 * for the whole process.
 */
import { parseBuffer, setMaxObjectSize } from 'bplist-parser';
import { logger } from '../../logger';
import type { DjCueMarker, DjLoopMarker } from '../program-markers';
import { DjayProColorUtils, extractColor } from './conversions';
import { type Fields, findField, isFields, isList, isNumber, isText, isTrue } from './fields';
import { isKeyedArchive, unarchive } from './keyed-archive';
import { type MarkerReading, normalizeCuePoints, normalizeLoops } from './preset-markers';
import { readTsafFields } from './tsaf-archive';

/** What djay keeps for a track that somebody has prepared. */
interface DjayProDecodedPreset {
  cuePoints: DjCueMarker[];
  loops: DjLoopMarker[];
  trackColor?: string;
  /**
   * Filled from archives only; a plain preset has none.
   */
  gridData?: { firstBeatTime: number; bpm: number; isLocked: boolean };
}

/** What one record of the library tells of a song. */
export interface DjayProMediaItemFields {
  /** As it is stored: a file address or a path. */
  filePath?: string;
  title?: string;
  artist?: string;
  album?: string;
  genre?: string;
  key?: string;
  bpm?: number;
  /** Seconds. */
  duration?: number;
  /**
   * False, not undefined, when a parsed record says nothing about it.
   */
  isAnalyzed?: boolean;
  /**
   * Missing, as the loops are, when the record's place is no text.
   */
  cuePoints?: DjCueMarker[];
  loops?: DjLoopMarker[];
  trackColor?: string;
}

const MAX_BLOB_BYTES = 10 * 1024 * 1024;
/** What is searched for in an archive stands near its beginning. */
const SEARCHED_BYTES = 1024 * 1024;
/**
 * The names under which the list may be stored. Presets and media items both look here, so a name
 * added counts for both.
 */
const CUE_LISTS = ['cuePoints', 'cues', 'hotCues', 'memoryCues'];
/**
 * A record with none of these is not taken for a song.
 */
const LOCATIONS = ['location', 'filePath', 'path', 'url', 'fileUrl', 'localUrl', 'fileLocation', 'uri'];
const LOOP_LISTS = ['loops', 'savedLoops', 'loopPoints'];

// A damaged length could otherwise hold the parser for seconds.
setMaxObjectSize(MAX_BLOB_BYTES);

/** Reads the encoded fields of djay's library in all the forms that its versions have written. */
export class DjayProBlobDecoder {
  /** The cue points, loops, colour and grid of a track. The path decides where its audio begins. */
  decode(blob: Buffer | null, filePath: string): DjayProDecodedPreset {
    const none = { cuePoints: [], loops: [] };
    if (!blob?.length) return none;
    // Stands outside the try, so this error reaches the caller, unlike that of damaged bytes. The
    // reader of tracks catches it and keeps the track without markers.
    if (blob.length > MAX_BLOB_BYTES) {
      throw new RangeError(`Blob too large: ${blob.length} bytes (max: ${MAX_BLOB_BYTES})`);
    }
    if (!this.isValidPresetBlob(blob)) {
      logger.debug('Unknown blob format (not bplist or JSON), returning empty result');
      return none;
    }
    try {
      const value = this.#parse(blob);
      // References must be resolved first, or the fields would hold numbers of list entries
      // instead of values.
      return isKeyedArchive(value) ? archivedPreset(unarchive(value), filePath) : plainPreset(value, filePath);
    } catch (error) {
      logger.debug(`Failed to decode ${this.isBplist(blob) ? 'bplist' : 'JSON'} blob:`, error);
      return none;
    }
  }

  /** One record of the key-value layout. Nothing when there is no song in it. */
  decodeYapDbMediaItem(blob: Buffer | null): DjayProMediaItemFields | undefined {
    if (!blob?.length) return undefined;
    // Comes before the other formats, as such an archive is neither a property list nor JSON and
    // would be given up as unknown.
    if (this.isSecureCodingArchive(blob)) return this.#decodeSecureCoding(blob);
    const format = this.isBplist(blob) ? 'bplist' : 'JSON';
    if (format === 'JSON' && !this.isJsonLike(blob)) {
      logger.debug(`Unknown YapDB blob format, header: ${blob.toString('hex', 0, 20)}`);
      return undefined;
    }
    try {
      const value = this.#parse(blob);
      return mediaItem(isKeyedArchive(value) ? unarchive(value) : value);
    } catch (error) {
      logger.debug(`Failed to decode YapDB ${format}:`, error);
      return undefined;
    }
  }

  isValidPresetBlob(blob: Buffer): boolean {
    // Anything below eight bytes is refused, even valid JSON such as '[]', which has no markers to
    // give.
    return blob.length >= 8 && (this.isBplist(blob) || this.isJsonLike(blob));
  }

  isBplist(blob: Buffer): boolean {
    // Latin-1 makes one character of each byte, so six bytes are compared with six letters. The
    // version behind them is not looked at.
    return blob.toString('latin1', 0, 6) === 'bplist';
  }

  isSecureCodingArchive(blob: Buffer): boolean {
    return blob.toString('latin1', 0, 4) === 'TSAF';
  }

  isJsonLike(blob: Buffer): boolean {
    // Sees ten bytes only: up to nine blanks may stand before the bracket.
    return /^\s*[{[]/.test(blob.toString('utf8', 0, 10));
  }

  #parse(blob: Buffer): unknown {
    // The parser returns a list whose first entry is the root. Both parsers throw on damaged
    // input, and the callers catch it.
    return this.isBplist(blob) ? parseBuffer(blob)[0] : JSON.parse(blob.toString());
  }

  /** djay's own archives, some of which hold a property list. */
  #decodeSecureCoding(blob: Buffer): DjayProMediaItemFields | undefined {
    const offset = blob.subarray(0, SEARCHED_BYTES).indexOf('bplist', 8);
    if (offset > 0) {
      logger.debug(`Found embedded bplist at offset ${offset}, size ${blob.length - offset}`);
      // Goes one level deep at most: the part now starts with 'bplist' and so cannot come back
      // here.
      return this.decodeYapDbMediaItem(blob.subarray(offset));
    }
    // Gives nothing where decode would throw for the same size.
    if (blob.length > MAX_BLOB_BYTES) {
      logger.warn(`Blob too large for TypedStream parsing: ${blob.length} bytes (max: ${MAX_BLOB_BYTES})`);
      return undefined;
    }
    return readTsafFields(blob.subarray(0, SEARCHED_BYTES));
  }
}

function archivedPreset(value: unknown, filePath: string): DjayProDecodedPreset {
  const fields = isFields(value) ? value : {};
  // Compared with undefined below, so that a colour of 0 stays black, '#000000'. A plain preset
  // takes 0 for no colour.
  const color = findField(fields, ['color', 'trackColor']);
  // A grid that is no record leaves gridData undefined. Within a grid, a number that is missing or
  // of another type becomes 0.
  const grid = findField(fields, ['grid', 'beatGrid', 'gridData'], isFields);
  return {
    ...readMarkers(fields, { filePath, missing: undefined }),
    trackColor: color === undefined ? undefined : extractColor(color),
    gridData: grid && {
      firstBeatTime: isNumber(grid.firstBeatTime) ? grid.firstBeatTime : 0,
      bpm: isNumber(grid.bpm) ? grid.bpm : 0,
      isLocked: isTrue(grid.isLocked),
    },
  };
}

/** A bare list is one of cue points. */
function plainPreset(value: unknown, filePath: string): DjayProDecodedPreset {
  // A value that is neither a list nor a record counts as an empty record and gives empty lists.
  const fields = isList(value) ? { cuePoints: value } : isFields(value) ? value : {};
  const color = findField(fields, ['color', 'trackColor']);
  return {
    ...readMarkers(fields, { filePath, missing: 0 }),
    trackColor: color ? DjayProColorUtils.toHex(color) : undefined,
  };
}

/**
 * Both lists are there even if the fields have none. What the caller gives as missing stands in
 * for an absent colour: undefined ends as grey, 0 as black.
 */
function readMarkers(fields: Fields, reading: MarkerReading) {
  return {
    cuePoints: normalizeCuePoints(findField(fields, CUE_LISTS, isList) ?? [], reading),
    loops: normalizeLoops(findField(fields, LOOP_LISTS, isList) ?? [], reading),
  };
}

function mediaItem(value: unknown): DjayProMediaItemFields | undefined {
  const fields = isFields(value) ? value : {};
  const location = findField(fields, LOCATIONS);
  // Only the absence of a place rejects the record. One that is no text leaves the path undefined
  // and skips the markers, whose times depend on the file type, but keeps the tags.
  if (location === undefined) return undefined;
  const filePath = isText(location) ? location : undefined;
  const color = findField(fields, ['color', 'trackColor', 'labelColor']);
  return {
    filePath,
    title: findField(fields, ['title', 'name', 'songTitle'], isText),
    artist: findField(fields, ['artist', 'artistName', 'author'], isText),
    album: findField(fields, ['album', 'albumName', 'albumTitle'], isText),
    genre: findField(fields, ['genre', 'genreName'], isText),
    key: findField(fields, ['key', 'musicalKey', 'keySignature'], isText),
    bpm: findField(fields, ['bpm', 'tempo', 'beatsPerMinute'], isNumber),
    duration: findField(fields, ['duration', 'length', 'songLength'], isNumber),
    isAnalyzed: isTrue(findField(fields, ['isAnalyzed', 'analyzed', 'hasAnalysis'])),
    ...(filePath && readMarkers(fields, { filePath, missing: 0 })),
    trackColor: color === undefined ? undefined : DjayProColorUtils.toHex(color),
  };
}
