import type { TrackTags } from '../../common/library';

/** MPEG 1 layer 3, 320 kbit/s, 44,100 Hz, mono; everything after the header is silence. */
const FRAME_HEADER = [0xff, 0xfb, 0xe0, 0xc0];
const FRAME_BYTES = 1044;
const FRAME_SECONDS = 1152 / 44_100;
const SIDE_INFORMATION_BYTES = 17;
/** With its tags, the file fills one block of the disk. */
const SILENT_FRAMES = 2;

export const STAND_IN_BITRATE = 320;

/** What stands for one star, two and so on. */
const RATINGS = [1, 64, 128, 196, 255];

const silence = Buffer.concat(Array.from({ length: SILENT_FRAMES }, () => frame()));

/**
 * An MP3 that stands in for a whole song: every reader finds the tags and the length in it, yet it is so small that a
 * hundred thousand of them are written in seconds. It plays for a moment only.
 */
export function standInFor(tags: TrackTags, furtherFrames: Buffer[] = []): Buffer {
  return Buffer.concat([id3(tags, furtherFrames), lengthFrame(tags.duration ?? 0), silence]);
}

function frame(): Buffer {
  const bytes = Buffer.alloc(FRAME_BYTES);
  bytes.set(FRAME_HEADER);
  return bytes;
}

/** The header that tells how many frames and bytes follow. */
function lengthFrame(seconds: number): Buffer {
  const bytes = frame();
  let at = FRAME_HEADER.length + SIDE_INFORMATION_BYTES;
  at += bytes.write('Xing', at);
  at = bytes.writeUInt32BE(0b11, at);
  at = bytes.writeUInt32BE(Math.round(seconds / FRAME_SECONDS), at);
  bytes.writeUInt32BE(Math.round((seconds * STAND_IN_BITRATE * 1000) / 8), at);
  return bytes;
}

function id3(tags: TrackTags, furtherFrames: Buffer[]): Buffer {
  const texts: [id: string, value: string | string[] | number | undefined][] = [
    ['TIT2', tags.title],
    ['TPE1', tags.artist],
    ['TPE4', tags.remixer],
    ['TALB', tags.album],
    ['TRCK', tags.trackNumber],
    ['TCON', tags.genre],
    ['TDRC', tags.year],
    ['TBPM', tags.bpm],
    ['TKEY', tags.key],
    ['TPUB', tags.label],
  ];
  const frames = texts.flatMap(([id, value]) => (value === undefined ? [] : [tagFrame(id, `\x03${textOf(value)}`)]));
  if (tags.comment) frames.push(tagFrame('COMM', `\x03eng\0${tags.comment}`));
  if (tags.rating) frames.push(tagFrame('POPM', Buffer.of(0, RATINGS[tags.rating - 1] ?? 0)));
  frames.push(...furtherFrames);
  if (frames.length === 0) return Buffer.alloc(0);
  const body = Buffer.concat(frames);
  return Buffer.concat([Buffer.from('ID3\x04\0\0', 'latin1'), syncSafe(body.length), body]);
}

function textOf(value: string | string[] | number): string {
  return Array.isArray(value) ? value.join('\0') : String(value);
}

function tagFrame(id: string, content: string | Buffer): Buffer {
  const body = typeof content === 'string' ? Buffer.from(content) : content;
  return Buffer.concat([Buffer.from(id), syncSafe(body.length), Buffer.alloc(2), body]);
}

/** Four bytes of seven bits each, so that no length looks like the start of a frame. */
function syncSafe(length: number): Buffer {
  return Buffer.from([21, 14, 7, 0].map((shift) => (length >> shift) & 0x7f));
}
