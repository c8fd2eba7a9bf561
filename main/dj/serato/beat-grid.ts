import { decodeBase64 } from './envelope';
import type { MarkerLog } from './marker-log';
import { frameValues, id3Objects, type NativeFrames } from './native-frames';

export interface SeratoBeatGridData {
  version: string;
  /** The first one is the grid's first beat. */
  markers: SeratoBeatGridMarker[];
}

export interface SeratoBeatGridMarker {
  /** Seconds from the start of the audio. */
  position: number;
  bpm: number;
  /** Left out on the last marker. */
  beatsTillNext?: number;
}

const NAME = 'Serato BeatGrid';
const HEADER_SIZE = 6;
const FINAL_SIZE = 8;
/** Position, beats until the next marker and tempo; some versions add a byte. */
const RECORD_SIZES = [12, 13];

export class SeratoBeatGridReader {
  constructor(private readonly log: MarkerLog) {}

  /** The first grid found decides, readable or not. */
  readFromNativeFrames(frames: NativeFrames): SeratoBeatGridData | null {
    try {
      const [object] = id3Objects(frames, NAME);
      if (object) return this.parseBeatGridBinary(object);
      const [field] = frameValues(frames, 'vorbis', 'SERATO_BEATGRID');
      if (field) return this.parseBeatGridBinary(decodeBase64(field));
      const [item] = frameValues(frames, 'iTunes', '----:com.serato.dj:beatgrid');
      return item ? this.parseBeatGridBinary(decodeM4aBeatGrid(item)) : null;
    } catch (error) {
      this.log.debug('Failed to read Serato BeatGrid from native frames:', error);
      return null;
    }
  }

  parseBeatGridBinary(bytes: Buffer): SeratoBeatGridData | null {
    if (bytes.length < HEADER_SIZE + FINAL_SIZE) return null;
    const count = bytes.readUInt32BE(2);
    const layout = layoutOf(count, bytes.length - HEADER_SIZE);
    if (!layout) {
      this.log.debug(`Serato BeatGrid: unexpected format — ${bytes.length} bytes, markerCount=${count}`);
      return null;
    }
    return { version: `${bytes[0]}.${bytes[1]}`, markers: readMarkers(bytes, layout) };
  }
}

interface GridLayout {
  records: number;
  recordSize: number;
}

/** The count may or may not include the final marker; the size tells. */
function layoutOf(count: number, size: number): GridLayout | undefined {
  if (count <= 1 && size < 20) return { records: 0, recordSize: 0 };
  if (count === 0) return undefined;
  return [count, count - 1]
    .flatMap((records) => RECORD_SIZES.map((recordSize) => ({ records, recordSize })))
    .find(({ records, recordSize }) => records * recordSize + FINAL_SIZE === size);
}

function readMarkers(bytes: Buffer, { records, recordSize }: GridLayout): SeratoBeatGridMarker[] {
  const final = HEADER_SIZE + records * recordSize;
  return [
    ...Array.from({ length: records }, (_, record) => {
      const at = HEADER_SIZE + record * recordSize;
      return {
        position: bytes.readFloatBE(at),
        beatsTillNext: bytes.readUInt32BE(at + 4),
        bpm: bytes.readFloatBE(at + 8),
      };
    }),
    { position: bytes.readFloatBE(final), bpm: bytes.readFloatBE(final + 4) },
  ];
}

/** Base64 of an envelope whose content is base64 again. A value that is no text is the grid itself. */
function decodeM4aBeatGrid(stored: Buffer): Buffer {
  if (stored[0] === 1) return stored;
  const envelope = decodeBase64(stored);
  const name = envelope.indexOf(NAME, 0, 'latin1');
  return decodeBase64(name < 0 ? envelope : envelope.subarray(name + NAME.length + 1));
}
