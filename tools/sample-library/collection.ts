import { mkdirSync, utimesSync, writeFileSync } from 'node:fs';
import { basename, dirname, join } from 'node:path';
import type { Chance } from './chance';
import { freePath, namePart, songFileName } from './file-names';
import { type Preparation, prepare } from './preparation';
import { seratoFrames } from './serato-tags';
import { collectSongs, type Song } from './songs';
import { STAND_IN_BITRATE, standInFor } from './stand-in';

/** The newest day of every sample, so that the same seed gives the same library next year. */
export const NEWEST = Date.UTC(2026, 11, 20);
export const DAY_MS = 86_400_000;
export const COLLECTING_DAYS = 9 * 365;

export interface SampleTrack extends Song {
  id: number;
  folderId: number;
  filePath: string;
  /** "away" is on a drive that is not connected. */
  place: 'here' | 'away' | 'missing' | 'deleted';
  /** Where the file of a deleted track lies. */
  deletedPath: string | undefined;
  addedAt: Date;
  /** None for tracks that were never prepared. */
  preparation: Preparation | undefined;
}

export interface MusicFolder {
  id: number;
  path: string;
  share: number;
  isConnected: boolean;
  /** The file's place below the folder. */
  arrange(song: Song, addedAt: Date): string;
}

/** The folders that the collection is spread over. */
export function musicFolders(home: string): MusicFolder[] {
  const byArtist = ({ tags }: Song) =>
    join(namePart(tags.genre?.[0]), namePart(tags.artist?.[0]), songFileName(tags, 'mp3'));
  return [
    { id: 1, path: join(home, 'Music', 'Collection'), share: 0.85, isConnected: true, arrange: byArtist },
    {
      id: 2,
      path: join(home, 'Music', 'Downloads'),
      share: 0.1,
      isConnected: true,
      arrange: ({ tags }, addedAt) => join(addedAt.toISOString().slice(0, 7), songFileName(tags, 'mp3')),
    },
    { id: 3, path: '/media/dj/TOUR DRIVE/Music', share: 0.05, isConnected: false, arrange: byArtist },
  ];
}

/** The tracks of a collection, in the order in which they came into it, with their files on the disk. */
export function fillFolders(chance: Chance, count: number, home: string): SampleTrack[] {
  const songs = collectSongs(chance);
  const folders = musicFolders(home);
  const taken = new Set<string>();
  return Array.from({ length: count }, (_, index) => {
    const song = songs.next().value;
    const folder = chance.weighted(folders);
    const addedAt = new Date(NEWEST - Math.round((1 - index / count) * COLLECTING_DAYS * DAY_MS));
    const filePath = freePath(taken, join(folder.path, folder.arrange(song, addedAt)));
    const place = folder.isConnected ? choosePlace(chance) : 'away';
    const track: SampleTrack = {
      // Files without tags are in every collection.
      ...(chance.happens(0.02) ? withoutTags(song, filePath) : song),
      id: index + 1,
      folderId: folder.id,
      filePath,
      place,
      deletedPath: place === 'deleted' ? deletedPath(home, filePath, index) : undefined,
      addedAt,
      preparation: chance.happens(0.6) ? prepare(chance, song.tags) : undefined,
    };
    writeFile(track);
    return track;
  });
}

function choosePlace(chance: Chance): SampleTrack['place'] {
  if (chance.happens(0.005)) return 'missing';
  return chance.happens(0.003) ? 'deleted' : 'here';
}

function withoutTags(song: Song, filePath: string): Song {
  return { ...song, tags: { title: basename(filePath).split('.')[0] ?? '', duration: song.tags.duration } };
}

/** Adds what a reader of the file finds out besides its tags. */
function writeFile(track: SampleTrack): void {
  const isTagged = track.tags.artist !== undefined;
  const tags = isTagged ? track.tags : { duration: track.tags.duration };
  const content = standInFor(tags, track.preparation && seratoFrames(track.preparation, track.tags.bpm));
  Object.assign(track.tags, { fileSize: content.length, bitrate: STAND_IN_BITRATE, sampleRate: 44_100 });
  const path = track.place === 'here' ? track.filePath : track.deletedPath;
  if (!path) return;
  try {
    writeFileSync(path, content);
  } catch {
    // Asking for the folder each time would take longer than all the writing.
    mkdirSync(dirname(path), { recursive: true });
    writeFileSync(path, content);
  }
  utimesSync(path, track.addedAt, track.addedAt);
}

function deletedPath(home: string, filePath: string, index: number): string {
  const time = String(index % 240_000).padStart(6, '0');
  return join(home, 'Music', 'Harbenlow', 'Deleted', `${basename(filePath, '.mp3')}_2026-12-21-${time}.mp3`);
}
