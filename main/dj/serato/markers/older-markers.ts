/*
 * Reads the older marker tag in its ID3 and MP4 forms, writes the MP4 form, and converts what was
 * read into the shape of the newer tag. Both forms share a header, a row of entries of fixed size
 * and a track colour at the end, so one decode function serves them, with an OlderLayout telling
 * it where each field lies. An entry holds no index: its place in the row says which cue point or
 * loop it is.
 */
import { readSyncSafeInt } from '../../../files/formats/id3';
import type { SeratoMarkersData } from '../../program-markers';
import { DEFAULT_LOOP_COLOR, DEFAULT_TRACK_COLOR, hexToRgb, rgbToHex } from './colors';

/** The markers of the older tag "Serato Markers_": five slots for cue points, then nine for loops. */
export interface SeratoMarkersV1Data {
  cues: { index: number; positionMs: number; color: string }[];
  loops: { index: number; startMs: number; endMs: number; isLocked: boolean }[];
  trackColor?: string;
}

/**
 * Two version bytes, then four for the number of entries.
 */
const HEADER_SIZE = 6;
const CUE_SLOTS = 5;
const LOOP_SLOTS = 9;
/**
 * A count above this is taken for damage, and the whole tag is refused.
 */
const MOST_ENTRIES = 64;
const CUE = 1;
const LOOP = 3;
const UNSET = 0xffffffff;

/**
 * An undefined start or end stands for a position that is not set, whichever way the container
 * marks that.
 */
interface OlderEntry {
  type: number;
  start?: number;
  end?: number;
  color: number;
  isLocked: boolean;
}

/** How one container writes an entry and the track colour that follows the last one. */
interface OlderLayout {
  entrySize: number;
  entryAt: (bytes: Buffer, offset: number) => OlderEntry;
  colorAt: (bytes: Buffer, offset: number) => number;
}

/**
 * A position takes five bytes: a flag that is 0 when the position is set, then four for the
 * number, which readSyncSafeInt reads with seven bits to a byte.
 */
const ID3_LAYOUT: OlderLayout = {
  entrySize: 22,
  entryAt: (bytes, at) => ({
    start: bytes[at] === 0 ? readSyncSafeInt(bytes, at + 1) : undefined,
    end: bytes[at + 5] === 0 ? readSyncSafeInt(bytes, at + 6) : undefined,
    color: readSyncSafeInt(bytes, at + 16),
    type: bytes.readUInt8(at + 20),
    isLocked: bytes[at + 21] === 1,
  }),
  colorAt: readSyncSafeInt,
};

/**
 * Positions are plain 32-bit numbers with no flag byte before them; UNSET itself marks a missing
 * one.
 */
const MP4_LAYOUT: OlderLayout = {
  entrySize: 19,
  entryAt: (bytes, at) => ({
    start: positionAt(bytes, at),
    end: positionAt(bytes, at + 4),
    color: bytes.readUInt32BE(at + 13),
    type: bytes.readUInt8(at + 17),
    isLocked: bytes[at + 18] === 1,
  }),
  colorAt: (bytes, at) => bytes.readUInt32BE(at),
};

export const decodeMarkersV1Id3 = (bytes: Buffer) => decode(bytes, ID3_LAYOUT);
export const decodeMarkersV1Mp4 = (bytes: Buffer) => decode(bytes, MP4_LAYOUT);

function decode(bytes: Buffer, { entrySize, entryAt, colorAt }: OlderLayout): SeratoMarkersV1Data | undefined {
  const count = decodeEntryCount(bytes);
  // A missing count becomes 0 here just to keep the sum a number. Fourteen MP4 entries put the
  // track colour at 6 + 19 * 14 = 272.
  const footer = HEADER_SIZE + entrySize * (count ?? 0);
  // Once this has passed, the reads in the loop below stay within the buffer.
  if (!count || bytes.length < footer + 4) return undefined;

  const data: SeratoMarkersV1Data = { cues: [], loops: [], trackColor: footerToTrackColor(colorAt(bytes, footer)) };
  for (let slot = 0; slot < count; slot++) {
    const { type, start, end, color, isLocked } = entryAt(bytes, HEADER_SIZE + entrySize * slot);
    if (start === undefined) continue;
    if (type === CUE && slot < CUE_SLOTS) data.cues.push({ index: slot, positionMs: start, color: rgbToHex(color) });
    // The loop slots follow the cue slots, so slot 6 is loop 1. A loop that does not end after its
    // start is dropped.
    if (type === LOOP && slot >= CUE_SLOTS && end !== undefined && end > start)
      data.loops.push({ index: slot - CUE_SLOTS, startMs: start, endMs: end, isLocked });
  }
  return data;
}

function decodeEntryCount(bytes: Buffer): number | undefined {
  if (bytes.length < HEADER_SIZE || bytes[0] !== 2 || bytes[1] !== 5) return undefined;
  const count = bytes.readUInt32BE(2);
  return count > 0 && count <= MOST_ENTRIES ? count : undefined;
}

function positionAt(bytes: Buffer, offset: number): number | undefined {
  const position = bytes.readUInt32BE(offset);
  return position === UNSET ? undefined : position;
}

function footerToTrackColor(value: number): string | undefined {
  const color = rgbToHex(value);
  return color === DEFAULT_TRACK_COLOR ? undefined : color;
}

/** The older tag as an MP4 file carries it beside the newer one. Markers beyond its slots are left out. */
export function encodeMarkersV1Mp4(data: SeratoMarkersData): Buffer {
  const slots = CUE_SLOTS + LOOP_SLOTS;
  // 6 + 14 * 19 + 4 = 276 bytes. They start as zeros, and byte 8 of each entry stays so, as no
  // line below writes it.
  const bytes = Buffer.alloc(HEADER_SIZE + slots * MP4_LAYOUT.entrySize + 4);
  bytes.writeUInt16BE(0x0205, 0);
  bytes.writeUInt32BE(slots, 2);
  for (let slot = 0; slot < slots; slot++) {
    const at = HEADER_SIZE + slot * MP4_LAYOUT.entrySize;
    // If two markers share an index, find takes the first and the other is left out.
    const cue = slot < CUE_SLOTS ? data.cuePoints.find(({ index }) => index === slot) : undefined;
    const loop = slot < CUE_SLOTS ? undefined : data.loops.find(({ index }) => index === slot - CUE_SLOTS);
    // A slot has a cue or a loop, not both. With || a start of 0 ms would be written as unset; ??
    // keeps it.
    bytes.writeUInt32BE(cue?.positionMs ?? loop?.startMs ?? UNSET, at);
    bytes.writeUInt32BE(loop?.endMs ?? UNSET, at + 4);
    bytes.writeUInt32BE(UNSET, at + 9);
    bytes.writeUInt32BE(cue ? hexToRgb(cue.color) : 0, at + 13);
    // A loop slot has the loop type even when empty, whereas an empty cue slot has 0.
    bytes.writeUInt8(slot >= CUE_SLOTS ? LOOP : cue ? CUE : 0, at + 17);
    bytes.writeUInt8(loop?.isLocked ? 1 : 0, at + 18);
  }
  bytes.writeUInt32BE(hexToRgb(data.trackColor ?? DEFAULT_TRACK_COLOR), bytes.length - 4);
  return bytes;
}

/**
 * The older tag gives no loop colour, active mark or tempo lock, so fixed values stand in for
 * them. The array of cues is passed on, not copied.
 */
export function markersV1ToMarkers2({ cues, loops, trackColor }: SeratoMarkersV1Data): SeratoMarkersData {
  return {
    cuePoints: cues,
    // The newer tag has one slot less for loops.
    loops: loops
      .filter(({ index }) => index <= 7)
      .map((loop) => ({ ...loop, color: DEFAULT_LOOP_COLOR, isActive: false })),
    trackColor,
    bpmLock: false,
  };
}
