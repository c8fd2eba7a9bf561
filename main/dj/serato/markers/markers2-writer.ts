/*
 * Turns a track's cue points, loops, colour and tempo lock into Serato's tags and writes them into
 * an audio file. The extension picks a function from WRITERS, and that function edits the copy
 * handed out by rewriteFile. Each one first looks up the markers tag already in the file, so that
 * payloadFor can carry over entries unknown to this program, and then wraps the new payload the
 * way its container needs it. Files with other extensions are left alone, and the caller gets
 * false.
 */
import { extname } from 'node:path';
import type { DjCuePoint, DjLoop, DjTrackData } from '../../../database/tables/dj-programs';
import { changeFlacComment } from '../../../files/formats/flac';
import { changeId3Frames, type Id3Frame } from '../../../files/formats/id3';
import { objectFrame, objectIn, withoutCorruptFrames } from '../../../files/formats/id3-frames';
import { changeMp4Items } from '../../../files/formats/mp4';
import { itemValue, type Mp4Item, textItem } from '../../../files/formats/mp4-items';
import { changeOggComment } from '../../../files/formats/ogg';
import { replaceItems } from '../../../files/formats/replace-items';
import { type VorbisEntry, vorbisEntry, vorbisText } from '../../../files/formats/vorbis-comment';
import { rewriteFile } from '../../../files/rewrite-file';
import type { SeratoMarkersData } from '../../program-markers';
import { DEFAULT_CUE_COLOR, DEFAULT_LOOP_COLOR } from './colors';
import {
  buildEnvelopedBase64,
  buildMarkers2GeobObject,
  extractMarkers2Binary,
  MARKERS2_NAME,
  OGG_MARKERS_FIELD,
  OLDER_MARKERS_NAME,
  VORBIS_MARKERS_FIELD,
  wrapBase64,
} from './envelope';
import type { MarkerLog } from './marker-log';
import { encodeMarkers2Binary, foreignEntries } from './markers2';
import { encodeMarkersV1Mp4 } from './older-markers';

/** Changes a copy of the file. Reports the frames that had to go. */
type TagWriter = (copy: string, data: SeratoMarkersData, onCorrupt: (names: string[]) => void) => void | Promise<void>;

/**
 * The keys are lower-case and keep their dot, because writeToFile looks them up with the
 * lower-cased result of extname. The functions stand further down; being function declarations
 * they are hoisted, so the table can name them here. Arrow functions in constants could not be
 * used this way.
 */
const WRITERS: Record<string, TagWriter> = {
  '.mp3': writeId3v2Geob,
  '.aiff': writeId3v2Geob,
  '.aif': writeId3v2Geob,
  '.wav': writeId3v2Geob,
  '.flac': writeFlacComment,
  '.ogg': writeOggComment,
  '.m4a': writeM4aAtom,
  '.mp4': writeM4aAtom,
};

/** Puts cue points, loops, track colour and tempo lock into an audio file, where Serato looks for them. */
export class SeratoMarkers2Writer {
  readonly #log: MarkerLog;

  constructor(log: MarkerLog) {
    this.#log = log;
  }

  /**
   * An empty colour or name counts as missing: a cue with the colour '' gets DEFAULT_CUE_COLOR,
   * and a name '' becomes undefined. This needs ||, since ?? would let empty strings through.
   */
  static fromDjTrackData(
    { trackColor, bpmLock }: Pick<DjTrackData, 'trackColor' | 'bpmLock'>,
    cuePoints: Omit<DjCuePoint, 'id' | 'djTrackDataId' | 'createdAt'>[],
    loops: Omit<DjLoop, 'id' | 'djTrackDataId' | 'createdAt'>[],
  ): SeratoMarkersData {
    return {
      cuePoints: cuePoints.map(({ index, positionMs, color, name }) => ({
        index,
        positionMs,
        color: color || DEFAULT_CUE_COLOR,
        name: name || undefined,
      })),
      loops: loops.map(({ index, startMs, endMs, color, name, isLocked, isActive }) => ({
        index,
        startMs,
        endMs,
        color: color || DEFAULT_LOOP_COLOR,
        name: name || undefined,
        isLocked,
        isActive,
      })),
      trackColor: trackColor || undefined,
      bpmLock,
    };
  }

  /** False for a kind of file that takes no Serato markers; fails when the file cannot be written. */
  async writeToFile(path: string, data: SeratoMarkersData): Promise<boolean> {
    const extension = extname(path).toLowerCase();
    const writeTag = WRITERS[extension];
    if (!writeTag) {
      if (extension === '.aac')
        this.#log.warn('AAC files are not supported by Serato for metadata, skipping markers write');
      else this.#log.debug(`Unsupported format for Serato markers write: ${extension}`);
      return false;
    }
    // The callback reports under the path the caller gave, not under that of the copy. A failure
    // in rewriteFile rejects this promise too, so true means that the rewrite has ended.
    await rewriteFile(path, (copy) => writeTag(copy, data, (names) => this.#warnOfCorrupt(path, names)));
    return true;
  }

  #warnOfCorrupt(path: string, names: string[]): void {
    const removed = `Removed ${names.length} corrupt frame(s) from ${path}: ${names.join(', ')}`;
    this.#log.warn(`[SeratoMarkers2Writer] ${removed}`);
  }
}

/** The markers as a new payload, with what only Serato understands of the stored one. */
function payloadFor(data: SeratoMarkersData, stored: Uint8Array | string | undefined): Buffer {
  // Takes text and bytes alike; the cast only picks the overload with an encoding. Latin-1 makes
  // one byte of each character, and for a Uint8Array the encoding has no effect.
  const previous = stored === undefined ? undefined : extractMarkers2Binary(Buffer.from(stored as string, 'latin1'));
  // With no stored tag, or none that can be unpacked, the second argument is undefined and the
  // encoder uses its default, an empty list.
  return encodeMarkers2Binary(data, previous && foreignEntries(previous));
}

async function writeId3v2Geob(copy: string, data: SeratoMarkersData, onCorrupt: (names: string[]) => void) {
  // The id is tested first, so objectIn is called for GEOB frames only.
  const objectNamed = (name: string) => (frame: Id3Frame) =>
    frame.id === 'GEOB' && objectIn(frame).description === name;
  const isMarkers = objectNamed(MARKERS2_NAME);
  const isOlder = objectNamed(OLDER_MARKERS_NAME);
  await changeId3Frames(
    copy,
    (tag) => {
      // The steps below work on the frames that remain. Corrupt ones are therefore absent from the
      // list handed back, and the caller learns their names.
      const { frames, corrupt } = withoutCorruptFrames(tag.frames);
      if (corrupt.length > 0) onCorrupt(corrupt);
      const stored = frames.find(isMarkers);
      const object = buildMarkers2GeobObject(payloadFor(data, stored && objectIn(stored).data));
      const frame = objectFrame({ description: MARKERS2_NAME, data: object });
      // An older frame goes out together with the newer one. Nothing here writes the older tag for
      // ID3, so a frame left in place would still hold the former markers.
      return replaceItems(frames, (other) => isMarkers(other) || isOlder(other), [frame]);
    },
    // Serato looks for no object in the oldest tags.
    { leastVersion: 3 },
  );
}

async function writeFlacComment(copy: string, data: SeratoMarkersData): Promise<void> {
  await changeFlacComment(copy, (entries) => withMarkers(entries, data));
}

async function writeOggComment(copy: string, data: SeratoMarkersData): Promise<void> {
  await changeOggComment(copy, (entries) => withMarkers(entries, data));
}

/**
 * Serves FLAC and Ogg alike. The Ogg field is renewed only where the file already has one, while
 * the other field is set in either case.
 */
function withMarkers(entries: readonly VorbisEntry[], data: SeratoMarkersData): VorbisEntry[] {
  const find = (field: string) => entries.find(({ name }) => name === field);
  const inOgg = find(OGG_MARKERS_FIELD);
  // With both fields present the Ogg one wins: foreign entries come from it, and those in the
  // other field are not looked at.
  const stored = inOgg ?? find(VORBIS_MARKERS_FIELD);
  const payload = payloadFor(data, stored && vorbisText(stored));
  const replace = (all: readonly VorbisEntry[], field: string, text: string) =>
    replaceItems(all, ({ name }) => name === field, [vorbisEntry(field, text)]);
  // This field takes the bare payload as wrapped Base64, without the object and envelope that the
  // other field has around it.
  const changed = inOgg ? replace(entries, OGG_MARKERS_FIELD, wrapBase64(payload.toString('base64'))) : entries;
  const object = buildEnvelopedBase64(MARKERS2_NAME, buildMarkers2GeobObject(payload));
  // Builds on the list from the step above; starting from entries again would lose the new Ogg
  // field.
  return replace(changed, VORBIS_MARKERS_FIELD, object);
}

const MP4_MARKERS = '----:com.serato.dj:markersv2';
const OLDER_MP4_MARKERS = '----:com.serato.dj:markers';

async function writeM4aAtom(copy: string, data: SeratoMarkersData): Promise<void> {
  await changeMp4Items(copy, (items) => {
    const stored = items.find(({ id }) => id === MP4_MARKERS);
    // Only the newer item is read back. The older one is built from data alone and has no place
    // for foreign entries.
    const payload = payloadFor(data, stored && itemValue(stored));
    const markers = buildEnvelopedBase64(MARKERS2_NAME, buildMarkers2GeobObject(payload));
    const older = buildEnvelopedBase64(OLDER_MARKERS_NAME, encodeMarkersV1Mp4(data), true);
    const replace = (all: readonly Mp4Item[], id: string, text: string) =>
      replaceItems(all, (item) => item.id === id, [textItem(id, [text])]);
    // Both items come from the same data and change together, so a reader of either finds the same
    // positions, as far as the older one has slots for them.
    return replace(replace(items, MP4_MARKERS, markers), OLDER_MP4_MARKERS, older);
  });
}
