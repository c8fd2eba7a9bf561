/*
 * Converts djay's cue types, colours and times into the forms that the markers use. The functions
 * keep no state, and for values they do not know they fall back to a default instead of failing.
 */
import { extname } from 'node:path';
import type { DjCueMarker } from '../program-markers';
import { isFields, isList, isNumber } from './fields';

const GREY = '#808080';
/** djay counts from the first decoded sample of an MP3, the other programs from the start of its audio. */
const MP3_OFFSET_MS = 26;
/**
 * The stored number is the position here, so the order must stay: 1 is 'memory'. Numbers outside
 * the list and values that are no number become 'cue'.
 */
const CUE_TYPES = ['cue', 'memory', 'automix', 'fade', 'load'] as const;

export function mapCueType(type: unknown): NonNullable<DjCueMarker['type']> {
  return CUE_TYPES[Number(type)] ?? 'cue';
}

export const DjayProColorUtils = {
  packedToHex(packed: number): string {
    // Keeps the low 24 bits and fills up with zeros: 255 becomes '#0000ff'.
    return `#${(packed & 0xffffff).toString(16).padStart(6, '0')}`;
  },

  /** Each part is a fraction of 1. */
  rgbToHex({ r, g, b }: { r: number; g: number; b: number }): string {
    // Clamped first, as a byte would wrap round: 2 would give 510 and be stored as 254. A part of
    // 0.5 gives 128, or '80'.
    const bytes = [r, g, b].map((part) => Math.round(Math.min(Math.max(part, 0), 1) * 255));
    return `#${Buffer.from(bytes).toString('hex')}`;
  },

  toHex(color: unknown): string {
    if (isNumber(color)) return DjayProColorUtils.packedToHex(color);
    const { r, g, b } = isFields(color) ? color : {};
    return isNumber(r) && isNumber(g) && isNumber(b) ? DjayProColorUtils.rgbToHex({ r, g, b }) : GREY;
  },
};

/** The colour of an archived track: a number, or what the system makes of one. */
export function extractColor(color: unknown): string {
  if (isNumber(color)) return DjayProColorUtils.packedToHex(color);
  // The long names win over the short ones.
  const { r, red = r, g, green = g, b, blue = b, components } = isFields(color) ? color : {};
  if (isNumber(red)) return DjayProColorUtils.rgbToHex({ r: red, g: Number(green ?? 0), b: Number(blue ?? 0) });
  const parts = isList(components) ? components.filter(isNumber) : [];
  // A fourth component is ignored: [0.2, 0.4, 0.6, 1] gives '#336699'. Fewer than three numbers
  // give red.
  const [x = 0, y = 0, z = 0] = parts;
  return parts.length < 3 ? '#FF0000' : DjayProColorUtils.rgbToHex({ r: x, g: y, b: z });
}

export const DjayProTimeUtils = {
  // Rounded because 1.005 * 1000 falls just short of 1005.
  secondsToMs: (seconds: number) => Math.round(seconds * 1000),
  msToSeconds: (milliseconds: number) => milliseconds / 1000,
  applyMp3Offset: (milliseconds: number, path: string) =>
    isMp3(path) ? Math.max(0, milliseconds - MP3_OFFSET_MS) : milliseconds,
  // Undoes applyMp3Offset except near the start: 10 ms became 0 there and comes back as 26.
  removeMp3Offset: (milliseconds: number, path: string) => (isMp3(path) ? milliseconds + MP3_OFFSET_MS : milliseconds),
};

function isMp3(path: string): boolean {
  return extname(path).toLowerCase() === '.mp3';
}
