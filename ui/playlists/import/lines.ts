import { Refusal } from '../../../common/refusal';

export const MOST_BYTES = 10 * 1024 * 1024;
export const MOST_LINES = 50_000;

/** Old systems write UTF-16 or their own letters, and macOS parts them from their accents. */
export function decodeText(bytes: Uint8Array<ArrayBuffer>): string {
  if (bytes[0] === 0xff && bytes[1] === 0xfe) return new TextDecoder('utf-16le').decode(bytes);
  if (bytes[0] === 0xfe && bytes[1] === 0xff) return new TextDecoder('utf-16be').decode(bytes);
  try {
    return new TextDecoder('utf-8', { fatal: true }).decode(bytes);
  } catch {
    return new TextDecoder('windows-1252').decode(bytes);
  }
}

/** The lines that hold something. */
export const toLines = (text: string): string[] =>
  text
    .normalize('NFC')
    .split(/\r\n?|\n/)
    .filter((line) => line.trim());

/** Refuses a text that is too long to be read line by line. */
export function toLimitedLines(text: string): string[] {
  if (text.length > MOST_BYTES) throw new Refusal('playlist-size');
  const lines = toLines(text);
  if (lines.length > MOST_LINES) throw new Refusal('playlist-lines');
  return lines;
}
