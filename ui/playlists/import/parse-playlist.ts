/*
 * Turns a playlist file or a pasted text into tracks, together with the format they were read as.
 * A file is checked for its size, read and decoded, and from there it takes the same way as a
 * pasted text: through the parser that the table holds for its format. Failures in reading and
 * parsing come back in `errors` beside an empty list of tracks, so callers look at the result
 * rather than catch.
 */
import { failureOf } from '../../../common/failures';
import { Refusal } from '../../../common/refusal';
import { decodeText, MOST_BYTES, toLines } from './lines';
import { isTable, parseCSV } from './parse-csv';
import { parseM3U } from './parse-m3u';
import { parseTextPlaylist } from './parse-text';
import type { ParsedPlaylistTrack, PlaylistFormat, PlaylistParseResult } from './parsed-playlist';

const PARSERS: Record<PlaylistFormat, (text: string) => ParsedPlaylistTrack[]> = {
  m3u: parseM3U,
  m3u8: parseM3U,
  csv: parseCSV,
  txt: parseTextPlaylist,
};

export async function parsePlaylistFile(
  file: Pick<File, 'name' | 'size' | 'arrayBuffer'>,
): Promise<PlaylistParseResult> {
  const format = detectPlaylistFormat(file.name);
  // Comes before `arrayBuffer`, so that a file over the limit is never read into memory.
  if (file.size > MOST_BYTES) {
    const size = (file.size / 1024 / 1024).toFixed(1);
    return { tracks: [], format, errors: [failureOf(new Refusal('playlist-file-size', { size }))] };
  }
  try {
    const text = decodeText(new Uint8Array(await file.arrayBuffer()));
    // A picture or a song, whatever its name says.
    if (text.includes('\0')) return { tracks: [], format };
    return parsePlaylistContent(text, file.name);
  } catch (error) {
    return { tracks: [], format, errors: [failureOf(new Refusal('playlist-unread', { reason: failureOf(error) }))] };
  }
}

/** A text that was pasted has no file name. */
export function parsePlaylistContent(text: string, fileName?: string): PlaylistParseResult {
  const format = detectPlaylistFormat(fileName, text);
  try {
    return { tracks: PARSERS[format](text), format };
  } catch (error) {
    const failure = new Refusal('playlist-unparsed', { format, reason: failureOf(error) });
    return { tracks: [], format, errors: [failureOf(failure)] };
  }
}

/** DJ programs write tables into text files, so there the text decides. */
function detectPlaylistFormat(fileName = '', text = ''): PlaylistFormat {
  // "Mix.2024.M3U8" gives "m3u8". A name without a dot gives the whole name.
  const ending = fileName.split('.').at(-1)?.toLowerCase();
  if (ending === 'm3u' || ending === 'm3u8' || ending === 'csv') return ending;
  // Names with another ending, "txt" among them, get here like pasted text.
  if (text.trimStart().startsWith('#EXTM3U')) return 'm3u';
  return isTable(toLines(text)) ? 'csv' : 'txt';
}
