import { readdir } from 'node:fs/promises';
import { DEVICE_NAME } from '../files/device-names';
import { isNotFound } from '../files/not-found';
import { shorten } from '../files/shorten';

/** In bytes. A file's name can have 255, and that of a section begins with the name of its list. */
const LONGEST_NAME = 120;

/** A name that every system takes for a file, and no file system for a path. */
export function sanitizePlaylistName(name: string): string {
  const allowed = name
    .replace(/[/\\:*?"<>|]/g, '')
    .replace(/\p{Cc}/gu, ' ')
    .replace(/\s{2,}/g, ' ')
    .replace(/^[\s.]+/, '');
  const short = shorten(allowed, LONGEST_NAME).replace(/[\s.]+$/, '');
  return short.replace(DEVICE_NAME, '$&_') || 'Untitled Playlist';
}

/** A name for a Serato crate. Two percent signs would end it there and begin that of a crate within it. */
export function sanitizeCrateName(name: string): string {
  return sanitizePlaylistName(name).replace(/%(?=%)/g, '% ');
}

/** Names that can mean one file have one key: most drives tell no capital letters from small ones, on Linux too. */
const nameKey = (name: string): string => name.normalize().toLowerCase();

/** Names that are taken in one place. */
export class TakenNames {
  readonly #keys = new Set<string>();

  constructor(names: Iterable<string> = []) {
    for (const name of names) this.add(name);
  }

  add(name: string): void {
    this.#keys.add(nameKey(name));
  }

  has(name: string): boolean {
    return this.#keys.has(nameKey(name));
  }

  /** The name, or the first with a number behind it that is free. It is taken from then on. */
  claim(name: string): string {
    let free = name;
    for (let number = 2; this.has(free); number += 1) free = `${name} (${number})`;
    this.add(free);
    return free;
  }
}

/** The names of the playlists in a folder. One that is not there has none. */
export async function takenFileNames(folder: string, extension: string): Promise<TakenNames> {
  const names = await readdir(folder).catch((error) => {
    if (isNotFound(error)) return [];
    throw error;
  });
  const playlists = names.filter((name) => name.toLowerCase().endsWith(extension));
  return new TakenNames(playlists.map((name) => name.slice(0, -extension.length)));
}
