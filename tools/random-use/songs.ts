import { execFile } from 'node:child_process';
import { createHash } from 'node:crypto';
import { statSync } from 'node:fs';
import { readdir, readFile } from 'node:fs/promises';
import { basename, join } from 'node:path';
import { promisify } from 'node:util';
import { isOwnCopy } from '../../main/files/leftovers';
import { isLibraryFile } from '../../main/library/tracks/file-types';

const run = promisify(execFile);
/** Starting a program takes longer than reading a song. */
const FILES_AT_ONCE = 50;

/** Every song that ever went in, by its sound, wherever on the disk it lies now and whatever its tags say. */
export class Songs {
  /** By sound, the paths at which its copies were last seen. */
  private readonly known = new Map<string, string[]>();
  private readonly expected = new Set<string>();
  private readonly sounds = new Map<string, string>();

  async add(...paths: string[]): Promise<void> {
    for (const [path, sound] of await this.soundsOf(paths)) {
      this.known.set(sound, [...(this.known.get(sound) ?? []), path]);
    }
  }

  /** The user has given up the file at this path. */
  async giveUp(path: string): Promise<void> {
    const [[, sound] = ['', '']] = await this.soundsOf([path]);
    this.known.set(sound, this.known.get(sound)?.slice(1) ?? []);
  }

  /** More copies of this song may come at any time. */
  async expect(path: string): Promise<void> {
    for (const [, sound] of await this.soundsOf([path])) {
      this.expected.add(sound);
      this.known.set(sound, []);
    }
  }

  /** Files whose sound never went in, such as half of a song. */
  async strangers(present: string[]): Promise<string[]> {
    return (await this.soundsOf(present)).flatMap(([path, sound]) => (this.known.has(sound) ? [] : path));
  }

  get count(): number {
    return [...this.known.values()].reduce((sum, copies) => sum + copies.length, 0);
  }

  /** The songs of which a copy is not among these files any more, by a path where one was last. */
  async missing(present: string[]): Promise<string[]> {
    const there = new Map<string, string[]>();
    for (const [path, sound] of await this.soundsOf(present)) {
      there.set(sound, [...(there.get(sound) ?? []), path]);
    }
    return [...this.known].flatMap(([sound, copies]) => {
      const found = there.get(sound) ?? [];
      if (found.length < copies.length)
        return copies.filter((path) => !found.includes(path)).slice(found.length - copies.length);
      this.known.set(sound, this.expected.has(sound) ? found : found.slice(0, copies.length));
      return [];
    });
  }

  /** Reads only files that are new or have changed. */
  private async soundsOf(listed: string[]): Promise<[path: string, sound: string][]> {
    // The application may just have moved one.
    const versions = new Map(listed.flatMap((path) => versionOf(path) ?? []));
    const paths = [...versions.keys()];
    const unread = paths.filter((path) => !this.sounds.has(versions.get(path) ?? ''));
    for (let start = 0; start < unread.length; start += FILES_AT_ONCE) {
      const group = unread.slice(start, start + FILES_AT_ONCE);
      const sounds = await readSounds(group);
      for (const [index, path] of group.entries()) this.sounds.set(versions.get(path) ?? '', sounds[index] ?? '');
    }
    return paths.map((path) => [path, this.sounds.get(versions.get(path) ?? '') ?? '']);
  }
}

function versionOf(path: string): [path: string, version: string][] {
  const file = statSync(path, { throwIfNoEntry: false });
  return file ? [[path, `${file.ino} ${file.size} ${file.mtimeMs}`]] : [];
}

/** The sound of each file as it is stored, without the tags around it. */
async function readSounds(paths: string[]): Promise<string[]> {
  const inputs = paths.flatMap((path) => ['-i', path]);
  const streams = paths.flatMap((_, index) => ['-map', `${index}:a:0`]);
  try {
    const { stdout } = await run('ffmpeg', [
      '-v',
      'error',
      ...inputs,
      ...streams,
      '-c',
      'copy',
      '-f',
      'streamhash',
      '-',
    ]);
    return stdout
      .trim()
      .split('\n')
      .map((line) => line.replace(/^\d+,/, ''));
  } catch {
    const [path = ''] = paths;
    // In a damaged file, nothing may change.
    if (paths.length === 1)
      return [
        createHash('sha256')
          .update(await readFile(path))
          .digest('hex'),
      ];
    const middle = Math.ceil(paths.length / 2);
    return [...(await readSounds(paths.slice(0, middle))), ...(await readSounds(paths.slice(middle)))];
  }
}

/** The library takes songs for the same whose names differ in nothing but their capitals. */
export const nameOf = (path: string) => basename(path).toLowerCase();

export async function filesBelow(folder: string): Promise<string[]> {
  const list = () => readdir(folder, { recursive: true, withFileTypes: true });
  // The application can remove an old backup while the folders are being listed.
  const entries = await list().catch(list);
  return entries
    .filter((entry) => entry.isFile() && isLibraryFile(entry.name) && !isOwnCopy(entry.name))
    .map(({ parentPath, name }) => join(parentPath, name));
}
