/** What Serato stores for a track that was given no colour. */
export const DEFAULT_TRACK_COLOR = '#ffffff';
export const DEFAULT_LOOP_COLOR = '#27aae1';
export const DEFAULT_CUE_COLOR = '#cc0000';

/** The low 24 bits as "#rrggbb". */
export function rgbToHex(value: number): string {
  return `#${(value & 0xffffff).toString(16).padStart(6, '0')}`;
}

/** 32 bits as "#aarrggbb". */
export function argbToHex(value: number): string {
  return `#${value.toString(16).padStart(8, '0')}`;
}

/** The 24 bits of a colour text; its alpha, when it has one, is left out. White when it is no colour. */
export function hexToRgb(color: string): number {
  return hexToArgb(color) & 0xffffff;
}

/** The 32 bits of "#aarrggbb" or "#rrggbb", which has the alpha 0. */
export function hexToArgb(color: string): number {
  const digits = /^#?((?:[0-9a-f]{2})?[0-9a-f]{6})$/i.exec(color)?.[1];
  return digits === undefined ? 0xffffff : Number.parseInt(digits, 16);
}
