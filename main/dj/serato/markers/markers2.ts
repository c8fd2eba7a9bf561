/*
 * Translates between the binary payload of Serato's newer marker tag and SeratoMarkersData. The
 * payload is a two-byte header, a run of named entries with their lengths, and a closing zero.
 * Reading goes through entriesOf, which splits the bytes, and then through one parser for each
 * known name; writing builds the same entries in a fixed order. Entries with other names are kept
 * apart by foreignEntries and can be given to encodeMarkers2Binary, which appends them unchanged.
 */
import type { DjCueMarker, DjLoopMarker, SeratoMarkersData } from '../../program-markers';
import { argbToHex, DEFAULT_TRACK_COLOR, hexToArgb, hexToRgb, rgbToHex } from './colors';

/** A position that is not set. Serato leaves a third one of each loop so. */
const UNSET = 0xffffffff;
/**
 * Slots count from 0, so there are eight.
 */
const LAST_SLOT = 7;

interface MarkerEntry {
  name: string;
  payload: Buffer;
}

/**
 * The encoder writes these four itself. If one were missing here, foreignEntries would hand it
 * back as well, and it would stand in the new tag twice.
 */
const ENTRY_NAMES = ['COLOR', 'CUE', 'LOOP', 'BPMLOCK'];

/**
 * Cues and loops gather in stored order. COLOR and BPMLOCK have one value each, so a later entry
 * replaces an earlier one.
 */
export function parseMarkers2Binary(bytes: Buffer): SeratoMarkersData {
  const markers: SeratoMarkersData = { cuePoints: [], loops: [], bpmLock: false };
  for (const { name, payload } of entriesOf(bytes)) {
    if (name === 'CUE') markers.cuePoints.push(...parseCueEntry(payload));
    else if (name === 'LOOP') markers.loops.push(...parseLoopEntry(payload));
    else if (name === 'COLOR') markers.trackColor = parseColorEntry(payload);
    else if (name === 'BPMLOCK') markers.bpmLock = payload[0] === 1;
  }
  return markers;
}

/** The entries that only Serato understands. Whoever writes the tag anew passes them on. */
export function foreignEntries(bytes: Buffer): MarkerEntry[] {
  return [...entriesOf(bytes)].filter(({ name }) => !ENTRY_NAMES.includes(name));
}

/** Ends at the first entry that does not fit: what stands before the damage still counts. */
function* entriesOf(bytes: Buffer): Generator<MarkerEntry> {
  // Skips the header. A zero where a name should begin ends the list.
  let position = 2;
  while (position < bytes.length && bytes[position] !== 0) {
    const nameEnd = bytes.indexOf(0, position);
    // Allows one byte for the zero after the name and four for the length: 'CUE' at 2 has its zero
    // at 5, and its payload starts at 10.
    const start = nameEnd + 5;
    // Must come before the length is read, since readUInt32BE throws beyond the end of the buffer.
    if (nameEnd < 0 || start > bytes.length) return;
    const end = start + bytes.readUInt32BE(nameEnd + 1);
    if (end > bytes.length) return;
    // The payload is a view into the given bytes, not a copy.
    yield { name: bytes.toString('latin1', position, nameEnd), payload: bytes.subarray(start, end) };
    position = end;
  }
}

function parseCueEntry(payload: Buffer): DjCueMarker[] {
  // Twelve bytes of fixed fields, and at least the zero that ends the name.
  if (payload.length < 13) return [];
  const positionMs = payload.readUInt32BE(2);
  const rgb = payload.readUIntBE(7, 3);
  const name = nameAt(payload, 12);
  // A cue at 0 ms is real as long as it has a colour or a name; with neither, the slot is empty.
  const isEmptySlot = positionMs === 0 && rgb === 0 && !name.name;
  if (positionMs === UNSET || isEmptySlot) return [];
  return [{ index: payload.readUInt8(1), positionMs, color: rgbToHex(rgb), ...name }];
}

function parseLoopEntry(payload: Buffer): DjLoopMarker[] {
  if (payload.length < 21) return [];
  const startMs = payload.readUInt32BE(2);
  const endMs = payload.readUInt32BE(6);
  // Ogg files have an entry for each slot, the empty ones too. Those are all zeros.
  if (startMs === UNSET || endMs === UNSET || endMs <= startMs) return [];
  return [
    {
      index: payload.readUInt8(1),
      startMs,
      endMs,
      color: argbToHex(payload.readUInt32BE(14)),
      ...loopStateAt(payload),
      ...nameAt(payload, 20),
    },
  ];
}

/** Older versions of this application put a length in the place of the third position, and kept both marks. */
function loopStateAt(payload: Buffer): Pick<DjLoopMarker, 'isLocked' | 'isActive'> {
  const [first, second] = [payload[18] === 1, payload[19] === 1];
  // With the third position unset, byte 19 is the lock. Otherwise byte 18 is the lock and byte 19
  // the active mark: a third position of 200 with the bytes 0 and 1 reads as unlocked and active.
  return payload.readUInt32BE(10) === UNSET ? { isLocked: second } : { isLocked: first, isActive: second };
}

function parseColorEntry(payload: Buffer): string | undefined {
  if (payload.length < 4) return undefined;
  const color = rgbToHex(payload.readUIntBE(1, 3));
  return color === DEFAULT_TRACK_COLOR ? undefined : color;
}

function nameAt(payload: Buffer, start: number): { name?: string } {
  const end = payload.indexOf(0, start);
  const name = payload.toString('utf8', start, end < 0 ? payload.length : end);
  return name ? { name } : {};
}

export function encodeMarkers2Binary(data: SeratoMarkersData, foreign: MarkerEntry[] = []): Buffer {
  const color = Buffer.alloc(4);
  // Fills bytes 1 to 3, where parseColorEntry looks; byte 0 stays zero.
  color.writeUIntBE(hexToRgb(data.trackColor ?? DEFAULT_TRACK_COLOR), 1, 3);
  const entries: MarkerEntry[] = [
    { name: 'COLOR', payload: color },
    ...bySlot(data.cuePoints).map((cue) => ({ name: 'CUE', payload: encodeCuePayload(cue) })),
    ...bySlot(data.loops).map((loop) => ({ name: 'LOOP', payload: encodeLoopPayload(loop) })),
    { name: 'BPMLOCK', payload: Buffer.from([data.bpmLock ? 1 : 0]) },
    ...foreign,
  ];
  // These are the two bytes that entriesOf skips and the zero at which it stops.
  return Buffer.concat([Buffer.from([1, 1]), ...entries.map(encodeEntry), Buffer.from([0])]);
}

function encodeEntry({ name, payload }: MarkerEntry): Buffer {
  const length = Buffer.alloc(4);
  length.writeUInt32BE(payload.length);
  return Buffer.concat([Buffer.from(`${name}\0`, 'latin1'), length, payload]);
}

function encodeCuePayload({ index, positionMs, color, name = '' }: DjCueMarker): Buffer {
  const fields = Buffer.alloc(12);
  fields.writeUInt8(clampIndex(index), 1);
  fields.writeUInt32BE(positionMs, 2);
  fields.writeUIntBE(hexToRgb(color), 7, 3);
  return Buffer.concat([fields, Buffer.from(`${name}\0`)]);
}

function encodeLoopPayload({ index, startMs, endMs, color, isLocked, name = '' }: DjLoopMarker): Buffer {
  const fields = Buffer.alloc(20);
  fields.writeUInt8(clampIndex(index), 1);
  fields.writeUInt32BE(startMs, 2);
  fields.writeUInt32BE(endMs, 6);
  // This value makes loopStateAt take byte 19 for the lock when the loop is read again. The active
  // mark is not stored.
  fields.writeUInt32BE(UNSET, 10);
  fields.writeUInt32BE(hexToArgb(color), 14);
  fields.writeUInt8(isLocked ? 1 : 0, 19);
  return Buffer.concat([fields, Buffer.from(`${name}\0`)]);
}

/**
 * 9 becomes 7, -1 becomes 0 and 2.8 becomes 2.
 */
function clampIndex(index: number): number {
  return Math.min(Math.max(Math.floor(index), 0), LAST_SLOT);
}

function bySlot<T extends { index: number }>(markers: T[]): T[] {
  // toSorted returns a new array, so the caller's order is untouched. The index counts here as
  // given, before clampIndex narrows it.
  return markers.toSorted((one, other) => one.index - other.index);
}
