import { extname } from 'node:path';
import type { Song } from './songs';

export function songFileName({ artist, title }: Partial<Song['tags']>, extension: string): string {
  return `${namePart(artist?.[0])} - ${namePart(title)}.${extension}`;
}

export function namePart(text = 'Unknown'): string {
  return text.replaceAll('/', '-');
}

/** The wanted path, or the next one that no file has yet. On most systems, capitals make no other name. */
export function freePath(taken: Set<string>, wanted: string): string {
  const extension = extname(wanted);
  const stem = wanted.slice(0, -extension.length);
  let path = wanted;
  for (let copy = 1; taken.has(path.toLowerCase()); copy++) path = `${stem} (${copy})${extension}`;
  taken.add(path.toLowerCase());
  return path;
}
