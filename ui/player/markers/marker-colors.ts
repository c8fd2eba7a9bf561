/** The colours that a cue point can have. */
export const CUE_COLORS = ['#CC0000', '#CC4400', '#CC8800', '#CCCC00', '#00CC00', '#00CCCC', '#0088CC', '#CC00CC'];
export const DEFAULT_CUE_COLOR = '#CC0000';
export const LOOP_ACTIVE_COLOR = '#43b878';
export const LOOP_IDLE_COLOR = '#4378b8';

/** What small text needs to be read, by the rules for accessible pages. */
const READABLE_CONTRAST = 4.5;

interface Colored {
  color?: string;
}

/** A colour as the list above writes it: the DJ programs have their own ways, such as "#cc0000" and "#C00". */
export function asCueColor(color: string): string {
  const key = String(hexColorToRgb(color));
  return CUE_COLORS.find((other) => String(hexColorToRgb(other)) === key) ?? color;
}

/** The first colour that no cue point has yet. */
export function nextUnusedCueColor(cues: readonly Colored[]): string {
  const used = cues.map(({ color }) => color && asCueColor(color));
  return CUE_COLORS.find((color) => !used.includes(color)) ?? DEFAULT_CUE_COLOR;
}

/** The colours of the other cue points, unless nothing would be left to choose. */
export function takenCueColors(others: readonly Colored[]): string[] {
  const taken = new Set(others.flatMap(({ color }) => (color ? asCueColor(color) : [])));
  return CUE_COLORS.every((color) => taken.has(color)) ? [] : [...taken];
}

/** Whether white text can be read on a colour; black is the better choice otherwise. */
export function prefersWhiteText(color: string): boolean {
  const [red = 0, green = 0, blue = 0] = hexColorToRgb(color).map(srgbToLinear);
  const luminance = 0.2126 * red + 0.7152 * green + 0.0722 * blue;
  return 1.05 / (luminance + 0.05) >= READABLE_CONTRAST;
}

function hexColorToRgb(color: string): number[] {
  const digits = color.replace('#', '').trim();
  const value = Number.parseInt(digits.length === 3 ? digits.replace(/./g, '$&$&') : digits, 16);
  return [(value >> 16) & 255, (value >> 8) & 255, value & 255];
}

function srgbToLinear(channel: number): number {
  const value = channel / 255;
  return value <= 0.03928 ? value / 12.92 : ((value + 0.055) / 1.055) ** 2.4;
}
