import { open } from 'node:fs/promises';
import { type ReadAt, readerOf } from './read-at';

/** The tag at the very end of older MP3 files, with short texts in fixed places. Some players show nothing else. */
export interface OldTagTexts {
  title?: string;
  artist?: string;
  album?: string;
  year?: string;
  comment?: string;
  trackNumber?: string;
  genre?: string;
}

export const OLD_TAG_SIZE = 128;

const PLACES: { name: keyof OldTagTexts; start: number; size: number }[] = [
  { name: 'title', start: 3, size: 30 },
  { name: 'artist', start: 33, size: 30 },
  { name: 'album', start: 63, size: 30 },
  { name: 'year', start: 93, size: 4 },
  { name: 'comment', start: 97, size: 28 },
];
const TRACK_NUMBER = 126;
const GENRE = 127;
const NO_GENRE = 255;

export async function hasOldTag(read: ReadAt, fileSize: number): Promise<boolean> {
  return fileSize >= OLD_TAG_SIZE && (await read(fileSize - OLD_TAG_SIZE, 3)).toString('latin1') === 'TAG';
}

/** Changes these texts where a file has such a tag. Only for the copy that `rewriteFile` makes. */
export async function changeOldTag(copy: string, texts: OldTagTexts): Promise<void> {
  const file = await open(copy, 'r+');
  try {
    const { size } = await file.stat();
    const read = readerOf(file);
    if (!(await hasOldTag(read, size))) return;
    const tag = await read(size - OLD_TAG_SIZE, OLD_TAG_SIZE);
    for (const { name, start, size } of PLACES) {
      // No letters but the plainest ones.
      const text = texts[name]?.replace(/[^\0-\xff]/g, '?');
      if (text !== undefined) tag.fill(0, start, start + size).write(text.slice(0, size), start, 'latin1');
    }
    // The genre is one of a fixed list, which hardly ever has the right one.
    if (texts.genre !== undefined) tag[GENRE] = NO_GENRE;
    const isNumbered = tag[TRACK_NUMBER - 1] === 0;
    if (texts.trackNumber !== undefined && isNumbered) tag[TRACK_NUMBER] = Number(texts.trackNumber) & 0xff;
    await file.write(tag, 0, tag.length, size - OLD_TAG_SIZE);
  } finally {
    await file.close();
  }
}
