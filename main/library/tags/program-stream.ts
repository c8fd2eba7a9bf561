import { toldAs } from '../../../common/failures';
import type { TrackTags } from '../../../common/library';
import type { ReadAt } from '../../files/formats/read-at';

const TICKS_PER_SECOND = 90_000;
const WINDOW = 1024 * 1024;
const PACKET = Buffer.from([0, 0, 1]);

/** The length of a DVD's video file, which carries no tags: from its first time stamp to its last. */
export async function readProgramStream(read: ReadAt, fileSize: number): Promise<TrackTags> {
  const first = Math.min(...timeStamps(await read(0, WINDOW)));
  const last = Math.max(...timeStamps(await read(Math.max(0, fileSize - WINDOW), WINDOW)));
  const duration = (last - first) / TICKS_PER_SECOND;
  if (!(duration > 0 && Number.isFinite(duration))) throw toldAs('damaged', 'No time stamps found');
  return { duration, bitrate: Math.round((fileSize * 8) / duration / 1000), sampleRate: 0, fileSize };
}

/** The time stamps of the packets that carry sound or pictures. */
function timeStamps(bytes: Buffer): number[] {
  const stamps: number[] = [];
  for (let at = bytes.indexOf(PACKET); at >= 0 && at + 14 <= bytes.length; at = bytes.indexOf(PACKET, at + 3)) {
    const stream = bytes.readUInt8(at + 3);
    const isMedia = stream === 0xbd || (stream >= 0xc0 && stream <= 0xef);
    const hasStamp = (bytes.readUInt8(at + 6) & 0xc0) === 0x80 && (bytes.readUInt8(at + 7) & 0x80) !== 0;
    if (isMedia && hasStamp && isTimeStamp(bytes, at + 9)) stamps.push(timeStampAt(bytes, at + 9));
  }
  return stamps;
}

/** Sound can look like the start of a packet; its next bytes hardly have all the fixed bits of a time stamp. */
function isTimeStamp(bytes: Buffer, at: number): boolean {
  const [first = 0, , third = 0, , fifth = 0] = bytes.subarray(at, at + 5);
  return (first & 0xe1) === 0x21 && (third & 1) === 1 && (fifth & 1) === 1;
}

/** 33 bits in three pieces, each followed by a bit that is always set. */
function timeStampAt(bytes: Buffer, at: number): number {
  const high = (bytes.readUInt8(at) >>> 1) & 7;
  const middle = bytes.readUInt16BE(at + 1) >>> 1;
  const low = bytes.readUInt16BE(at + 3) >>> 1;
  return high * 2 ** 30 + middle * 2 ** 15 + low;
}
