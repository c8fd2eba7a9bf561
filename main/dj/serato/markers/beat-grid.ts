import { decodeBase64 } from './envelope';
import type { MarkerLog } from './marker-log';
import { frameValues, id3Objects, type NativeFrames } from './native-frames';

interface SeratoBeatGridData {
  version: string;
  /** The first one is the grid's first beat. */
  markers: SeratoBeatGridMarker[];
}

interface SeratoBeatGridMarker {
  /** Seconds from the start of the audio. */
  position: number;
  bpm: number;
  /** Left out on the last marker. */
  beatsTillNext?: number;
}

const NAME = 'Serato BeatGrid';
const HEADER_SIZE = 6;
/** Position and tempo. */
const FINAL_SIZE = 8;
/** Position and beats until the next marker, from which the tempo follows. One byte ends such a grid. */
const PLAIN_SIZE = 8;
/** Grids of some programs have the tempo as well, and at times another byte. */
const SIZES_WITH_TEMPO = [12, 13];

export class SeratoBeatGridReader {
  readonly #log: MarkerLog;

  constructor(log: MarkerLog) {
    this.#log = log;
  }

  /** The first grid found decides, readable or not. */
  readFromNativeFrames(frames: NativeFrames): SeratoBeatGridData | null {
    try {
      const [object] = id3Objects(frames, NAME);
      if (object) return this.parseBeatGridBinary(object);
      const [text] = [
        ...frameValues(frames, 'vorbis', 'SERATO_BEATGRID'),
        ...frameValues(frames, 'iTunes', '----:com.serato.dj:beatgrid'),
      ];
      return text ? this.#parseText(text) : null;
    } catch (error) {
      this.#log.debug('Failed to read Serato BeatGrid from native frames:', error);
      return null;
    }
  }

  #parseText(text: Buffer): SeratoBeatGridData | null {
    const grid = decodeText(text);
    // A stray letter behind the text can make one byte more.
    return this.parseBeatGridBinary(grid) ?? this.parseBeatGridBinary(grid.subarray(0, -1));
  }

  parseBeatGridBinary(bytes: Buffer): SeratoBeatGridData | null {
    if (bytes.length < HEADER_SIZE + FINAL_SIZE) return null;
    const count = bytes.readUInt32BE(2);
    const layout = layoutOf(count, bytes.length - HEADER_SIZE);
    if (!layout) {
      this.#log.debug(`Serato BeatGrid: unexpected format — ${bytes.length} bytes, markerCount=${count}`);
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
  const plainSize = (count - 1) * PLAIN_SIZE + FINAL_SIZE;
  if (size === plainSize || size === plainSize + 1) return { records: count - 1, recordSize: PLAIN_SIZE };
  return [count, count - 1]
    .flatMap((records) => SIZES_WITH_TEMPO.map((recordSize) => ({ records, recordSize })))
    .find(({ records, recordSize }) => records * recordSize + FINAL_SIZE === size);
}

function readMarkers(bytes: Buffer, { records, recordSize }: GridLayout): SeratoBeatGridMarker[] {
  const final = HEADER_SIZE + records * recordSize;
  return [
    ...Array.from({ length: records }, (_, record) => {
      const at = HEADER_SIZE + record * recordSize;
      const position = bytes.readFloatBE(at);
      const beatsTillNext = bytes.readUInt32BE(at + 4);
      const seconds = bytes.readFloatBE(at + recordSize) - position;
      const bpm = recordSize === PLAIN_SIZE ? (beatsTillNext * 60) / seconds : bytes.readFloatBE(at + 8);
      return { position, beatsTillNext, bpm };
    }),
    { position: bytes.readFloatBE(final), bpm: bytes.readFloatBE(final + 4) },
  ];
}

/** Base64 of the grid, or of an envelope around it, in which it may be base64 once more. Some files hold it as it is. */
function decodeText(stored: Buffer): Buffer {
  if (isGrid(stored)) return stored;
  const decoded = decodeBase64(stored);
  const name = decoded.indexOf(NAME, 0, 'latin1');
  const content = name < 0 ? decoded : decoded.subarray(name + NAME.length + 1);
  return isGrid(content) ? content : decodeBase64(content);
}

/** By its version. */
function isGrid(bytes: Buffer): boolean {
  return bytes[0] === 1;
}
