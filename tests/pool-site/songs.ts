/*
 * A small invented catalogue of songs, built once on load and kept in memory, with lookups over it
 * and a sound for each version. A search yields songs, a version's number leads back to its song,
 * and that pair is what the sound is made from. Sounds are made on first demand in a temporary
 * folder of this process and remembered by the version's number, so those numbers must stay
 * unique.
 */
import { mkdtempSync, readFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { makeSampleAudio } from '../sample-audio';

export interface Song {
  id: number;
  artist: string;
  title: string;
  versions: Version[];
}

export interface Version {
  id: number;
  label: string;
  /** Stands in the list, but only other members may have it. */
  isLocked?: boolean;
}

const VERSIONS = ['Clean', 'Dirty', 'Intro - Clean', 'Intro - Dirty', 'Instrumental'];

const TITLES: [artist: string, title: string][] = [
  ['Nova Reyes', 'Paper Lanterns'],
  ['Nova Reyes', 'Paper Lanterns (Tideline Remix)'],
  ['Nova Reyes ft. Kilo Marsh', 'Northbound'],
  ['Kilo Marsh', 'Seven Bridges'],
  ['The Glass Harbour', 'Slow Signal'],
  ['The Glass Harbour & DJ Orrin', 'Slow Signal (Club Edit)'],
  ['DJ Orrin', "Don't Wanna Land"],
  ['Мара Лис', 'Белая ночь'],
  ['Sol & Tide', 'Café del Río'],
  ['Sol & Tide', 'Every Little Wave'],
];

/** Twenty more of one artist, for long lists and many downloads. */
const SERIES = Array.from({ length: 20 }, (_, index): [string, string] => ['Metro Echo', `Night Line ${index + 1}`]);

/**
 * The numbers follow the place in the list: "Seven Bridges" is at index 3, so it is song 103 with
 * versions 1030 to 1034. Five labels leave room below ten, so no two songs share a version number,
 * and the locked one's 1 lies below them all.
 */
export const songs: Song[] = [...TITLES, ...SERIES].map(([artist, title], index) => {
  const id = 100 + index;
  const versions = VERSIONS.map((label, place): Version => ({ id: id * 10 + place, label }));
  // One song has a version that cannot be had before two that can.
  return {
    id,
    artist,
    title,
    versions: title === 'Seven Bridges' ? [{ id: 1, label: 'Video', isLocked: true }, ...versions] : versions,
  };
});

export function findSongs(query: string): Song[] {
  const words = query.toLowerCase().split(/\s+/).filter(Boolean);
  return songs.filter(({ artist, title }) => {
    const text = `${artist} ${title}`.toLowerCase().replace(/['’]/g, '');
    return words.length > 0 && words.every((word) => text.includes(word));
  });
}

export function findVersion(id: number): { song: Song; version: Version } | undefined {
  const song = songs.find(({ versions }) => versions.some((version) => version.id === id));
  const version = song?.versions.find((candidate) => candidate.id === id);
  return song && version && { song, version };
}

const folder = mkdtempSync(join(tmpdir(), 'pool-songs-'));
const sounds = new Map<number, Promise<Buffer>>();

/** A real MP3 file, whose comment says which song and version it is. */
export function soundOf({ song, version }: { song: Song; version: Version }): Promise<Buffer> {
  let sound = sounds.get(version.id);
  if (!sound) {
    const path = join(folder, `${version.id}.mp3`);
    const tags = {
      artist: song.artist,
      title: `${song.title} (${version.label})`,
      genre: 'Tech House',
      comment: String(version.id),
    };
    // The promise is stored, not the finished bytes, so a second request during the making waits
    // for the same run of ffmpeg.
    sound = makeSampleAudio(path, { seconds: 2, tags }).then(() => readFileSync(path));
    sounds.set(version.id, sound);
  }
  return sound;
}
