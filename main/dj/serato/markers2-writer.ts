/*
 * Writes Serato markers into the tags of an audio file. The extension picks one of three tag
 * writers, which then runs on the path that `rewriteFile` hands in. Each writer reads the stored
 * payload first, so that its foreign entries pass into the new one, and then puts the new payload
 * in its place. In ID3 tags, frames that fail a trial are taken out before that and their names
 * logged. Loading the module also changes the library's default tag types for the whole process.
 */
import { extname } from 'node:path';
import {
  AacFileSettings,
  ByteVector,
  File,
  FlacFileSettings,
  Id3v2AttachmentFrame,
  type Id3v2Frame,
  Id3v2FrameClassType,
  Id3v2FrameIdentifiers,
  type Id3v2Tag,
  type Id3v2UniqueFileIdentifierFrame,
  type Mpeg4AppleTag,
  MpegAudioFileSettings,
  PictureType,
  ReadStyle,
  StringType,
  TagTypes,
  WaveFileSettings,
  type XiphComment,
} from 'node-taglib-sharp';
import type { DjCuePoint, DjLoop, DjTrackData } from '../../database/tables/dj-programs';
import { rewriteFile } from '../../files/rewrite-file';
import type { SeratoMarkersData } from '../markers';
import { DEFAULT_CUE_COLOR, DEFAULT_LOOP_COLOR } from './colors';
import {
  buildEnvelopedBase64,
  buildMarkers2GeobObject,
  extractMarkers2Binary,
  MARKERS2_NAME,
  OLDER_MARKERS_NAME,
} from './envelope';
import type { MarkerLog } from './marker-log';
import { encodeMarkers2Binary, foreignEntries } from './markers2';
import { encodeMarkersV1Mp4 } from './older-markers';

// Otherwise every save adds the empty tags of all kinds that the format can have.
for (const settings of [AacFileSettings, FlacFileSettings, MpegAudioFileSettings, WaveFileSettings])
  settings.defaultTagTypes = TagTypes.None;

/** Reports the frames that had to go. */
type TagWriter = (file: File, data: SeratoMarkersData, onCorrupt: (names: string[]) => void) => void;

/**
 * Keys are in lower case with the dot, since `writeToFile` lowers the extension before it looks
 * here: "Set.MP3" finds ".mp3". The Vorbis and MP4 writers leave out `onCorrupt`, as they remove
 * no faulty frames.
 */
const WRITERS: Record<string, TagWriter> = {
  '.mp3': writeId3v2Geob,
  '.aiff': writeId3v2Geob,
  '.aif': writeId3v2Geob,
  '.wav': writeId3v2Geob,
  '.flac': writeVorbisComment,
  '.ogg': writeVorbisComment,
  '.m4a': writeM4aAtom,
  '.mp4': writeM4aAtom,
};

/** Puts cue points, loops, track colour and tempo lock into an audio file, where Serato looks for them. */
export class SeratoMarkers2Writer {
  constructor(private readonly log: MarkerLog) {}

  static fromDjTrackData(
    { trackColor, bpmLock }: Pick<DjTrackData, 'trackColor' | 'bpmLock'>,
    cuePoints: Omit<DjCuePoint, 'id' | 'djTrackDataId' | 'createdAt'>[],
    loops: Omit<DjLoop, 'id' | 'djTrackDataId' | 'createdAt'>[],
  ): SeratoMarkersData {
    // `||` makes an empty name or colour count as missing, just as null does. Cues and loops then
    // get a default colour, while the track colour stays undefined.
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
    // The type promises a writer for any key, but an extension that is not in the table gives
    // undefined, hence the test below.
    const writeTag = WRITERS[extension];
    if (!writeTag) {
      if (extension === '.aac')
        this.log.warn('AAC files are not supported by Serato for metadata, skipping markers write');
      else this.log.debug(`Unsupported format for Serato markers write: ${extension}`);
      return false;
    }
    await rewriteFile(path, (copy) => {
      // Only the tags matter here, so the audio properties, such as the duration, are not read.
      const file = File.createFromPath(copy, undefined, ReadStyle.None);
      try {
        // The callback names `path`, not `copy`, so that the log shows the file the user knows.
        writeTag(file, data, (names) => this.warnOfCorrupt(path, names));
        file.save();
      } finally {
        // Runs also when the tag writer or `save` throws, so the file is released before the error
        // reaches the caller.
        file.dispose();
      }
    });
    return true;
  }

  private warnOfCorrupt(path: string, names: string[]): void {
    const removed = `Removed ${names.length} corrupt frame(s) from ${path}: ${names.join(', ')}`;
    this.log.warn(`[SeratoMarkers2Writer] ${removed}`);
  }
}

/** The markers as a new payload, with what only Serato understands of the stored one. */
function payloadFor(data: SeratoMarkersData, stored: Uint8Array | string | undefined): Buffer {
  // Text from Vorbis and MP4 tags becomes one byte a character. For the bytes of an ID3 frame,
  // `Buffer.from` ignores the encoding; the cast only satisfies the types.
  const previous = stored === undefined ? undefined : extractMarkers2Binary(Buffer.from(stored as string, 'latin1'));
  return encodeMarkers2Binary(data, previous && foreignEntries(previous));
}

function writeId3v2Geob(file: File, data: SeratoMarkersData, onCorrupt: (names: string[]) => void): void {
  const tag = file.getTag(TagTypes.Id3v2, true) as Id3v2Tag;
  // ID3v2.2 has frame names of three letters, so such a tag is raised to 2.3, where GEOB exists.
  // This comes before the sanitizing, which renders each frame for the version that will be saved.
  if (tag.version < 3) tag.version = 3;
  const corrupt = sanitizeId3v2Tag(tag);
  if (corrupt.length > 0) onCorrupt(corrupt);

  // The library uses one class for pictures and for general objects. The filter keeps cover art
  // out of the search and the removal below.
  const objects = tag
    .getFramesByClassType<Id3v2AttachmentFrame>(Id3v2FrameClassType.AttachmentFrame)
    .filter(({ frameId }) => frameId === Id3v2FrameIdentifiers.GEOB);
  const stored = objects.find(({ description }) => description === MARKERS2_NAME);
  const payload = payloadFor(data, stored?.data.toByteArray());
  // Takes out duplicates too, and the older markers, which would otherwise disagree with the new
  // ones. Objects with other descriptions stay.
  for (const object of objects) {
    if ([MARKERS2_NAME, OLDER_MARKERS_NAME].includes(object.description)) tag.removeFrame(object);
  }

  // `NotAPicture` is what makes this a GEOB frame rather than a picture, so the next save finds it
  // again by that identifier.
  const frame = Id3v2AttachmentFrame.fromPicture({
    data: ByteVector.fromByteArray(buildMarkers2GeobObject(payload)),
    description: MARKERS2_NAME,
    filename: '',
    mimeType: 'application/octet-stream',
    type: PictureType.NotAPicture,
  });
  frame.textEncoding = StringType.Latin1;
  tag.addFrame(frame);
}

/** Takes out the frames that cannot be written, since one of them keeps the whole tag from being saved. */
function sanitizeId3v2Tag(tag: Id3v2Tag): string[] {
  const version = tag.version || 4;
  // Goes through a copy of the list, because removing a frame during the walk could make it skip
  // the next one. A sound frame adds an empty array, so only names of removed frames come back.
  return [...tag.frames].flatMap((frame) => {
    const fault = faultOf(frame, version);
    if (fault) tag.removeFrame(frame);
    return fault ?? [];
  });
}

function faultOf(frame: Id3v2Frame, version: number): string | undefined {
  if (frame.frameClassType === Id3v2FrameClassType.UniqueFileIdentifierFrame) {
    const { owner, identifier } = frame as Id3v2UniqueFileIdentifierFrame;
    if (!owner || !identifier?.length) return 'UFID (missing owner/identifier)';
  }
  // GEOB frames get no trial, so neither the stored markers nor objects of other programs are
  // dropped here.
  if (frame.frameId === Id3v2FrameIdentifiers.GEOB) return undefined;
  try {
    // Only whether this throws counts; the bytes are discarded. The clone keeps the trial from
    // touching the frame that will be saved.
    frame.clone().render(version);
    return undefined;
  } catch {
    return frame.frameId?.toString() ?? 'corrupted frame';
  }
}

function writeVorbisComment(file: File, data: SeratoMarkersData): void {
  const field = 'SERATO_MARKERS_V2';
  const comment = file.getTag(TagTypes.Xiph, true) as XiphComment;
  // Has to come before `removeField`, or the foreign entries of the stored value would be lost.
  const payload = payloadFor(data, comment.getFieldFirstValue(field));
  comment.removeField(field);
  comment.setFieldAsStrings(field, buildEnvelopedBase64(MARKERS2_NAME, buildMarkers2GeobObject(payload)));
}

function writeM4aAtom(file: File, data: SeratoMarkersData): void {
  const owner = 'com.serato.dj';
  const tag = file.getTag(TagTypes.Apple, true) as Mpeg4AppleTag;
  const payload = payloadFor(data, tag.getFirstItunesString(owner, 'markersv2'));
  // MP4 files get the markers in both forms, from the same data, so the two agree. Nothing is
  // carried over from the stored older item, unlike with `markersv2`.
  const older = buildEnvelopedBase64(OLDER_MARKERS_NAME, encodeMarkersV1Mp4(data), true);
  tag.setItunesStrings(owner, 'markersv2', buildEnvelopedBase64(MARKERS2_NAME, buildMarkers2GeobObject(payload)));
  tag.setItunesStrings(owner, 'markers', older);
}
