import { rmSync } from 'node:fs';
import { join } from 'node:path';
import type { TrackTags } from '../../common/library';
import { DataSource } from '../../main/database/data-source';
import { registerFtsSanitizer } from '../../main/database/full-text/clean-fts';
import { audioFingerprints } from '../../main/database/tables/duplicates';
import { tracks } from '../../main/database/tables/library';
import { Chance } from '../sample-library/chance';
import { collectSongs, type Song } from '../sample-library/songs';
import { writeRows } from '../sample-library/write-rows';
import { packFingerprint } from './pack-fingerprint';

const TRACKS = 100_000;
export const COPIES = 5000;

const FORMATS = [
  { extension: 'mp3', bitrate: 128 },
  { extension: 'mp3', bitrate: 320 },
  { extension: 'm4a', bitrate: 256 },
  { extension: 'flac', bitrate: 900 },
];
const BRACKETS = ['(Original Mix)', '(Clean)', '(Remastered)', '[320 kbps]', '(Album Version)'];

interface Recording extends Song {
  /** Tracks of the same number sound the same. */
  recording: number;
}

/** A library in which some recordings are twice, under names and in formats of another shop. */
export class DuplicateLibrary {
  readonly db: DataSource;
  readonly #recordings: Recording[];

  constructor(folder: string) {
    const chance = new Chance(7);
    this.#recordings = collect(chance);
    const path = join(folder, 'duplicates.db');
    for (const end of ['', '-wal', '-shm']) rmSync(path + end, { force: true });
    this.db = new DataSource(path);
    this.db.open();
    this.db.handle.pragma('journal_mode = WAL');
    registerFtsSanitizer(this.db.handle);
    this.db.runMigrations();
    this.db.run("INSERT INTO folders (id, path) VALUES (1, '/music')");
    const rows = this.#recordings.map(({ tags }, index) => toRow(chance, tags, index + 1));
    this.db.transaction(() => writeRows(this.db.handle, tracks, rows));
  }

  /** For the tracks that have namesakes; no others are ever compared. */
  addFingerprints(): void {
    const works = new Map<number, number>();
    for (const { work } of this.#recordings) works.set(work, (works.get(work) ?? 0) + 1);
    const rows = this.#recordings.flatMap(({ work, recording }, index) =>
      works.get(work) === 1
        ? []
        : { trackId: index + 1, fingerprint: soundOf(recording, index), duration: 240, status: 'completed' as const },
    );
    this.db.transaction(() => writeRows(this.db.handle, audioFingerprints, rows));
  }

  /** Whether two tracks are one recording. */
  areCopies(one: number | null, other: number | null): boolean {
    return this.#find(one)?.recording === this.#find(other)?.recording;
  }

  /** How many pairs the copies of all recordings make. */
  countPairs(): number {
    const copies = new Map<number, number>();
    let pairs = 0;
    for (const { recording } of this.#recordings) {
      const known = copies.get(recording) ?? 0;
      pairs += known;
      copies.set(recording, known + 1);
    }
    return pairs;
  }

  #find(trackId: number | null): Recording | undefined {
    return trackId === null ? undefined : this.#recordings[trackId - 1];
  }
}

/** The sample's songs with their remixes and edits, which have the same name up to the bracket, and some copies. */
function collect(chance: Chance): Recording[] {
  const songs = collectSongs(chance);
  const works = new Map<string, number>();
  const recordings: Recording[] = [];
  while (recordings.length < TRACKS - COPIES) {
    const song = songs.next().value;
    const name = `${song.tags.artist?.[0]} ${song.tags.title.split(/ ?\(/)[0]}`.toLowerCase();
    // The sample's artists soon run out of titles. Real ones do not sing two songs of one name.
    if (!works.has(name)) works.set(name, song.work);
    if (!song.isCopy && works.get(name) === song.work) recordings.push({ ...song, recording: recordings.length });
  }
  const copies = Array.from({ length: COPIES }, () => {
    const original = chance.pick(recordings);
    return { ...original, tags: otherTags(chance, original.tags) };
  });
  return [...recordings, ...copies];
}

function otherTags(chance: Chance, tags: Song['tags']): Song['tags'] {
  const title = chance.happens(0.5) ? `${tags.title} ${chance.pick(BRACKETS)}` : tags.title;
  return {
    ...tags,
    title: chance.happens(0.2) ? title.toUpperCase() : title,
    bpm: tags.bpm && Math.round(tags.bpm),
    duration: (tags.duration ?? 0) + chance.whole(-900, 900) / 1000,
  };
}

function toRow(chance: Chance, tags: TrackTags, id: number) {
  const { extension, bitrate } = chance.pick(FORMATS);
  const fileSize = Math.round(((tags.duration ?? 0) * bitrate * 1000) / 8);
  const filePath = `/music/${id}.${extension}`;
  return { id, filePath, isVideo: false, folderId: 1, scannedAt: new Date(0), tags: { ...tags, bitrate, fileSize } };
}

/** Two minutes of sound. Copies differ a little, as the formats of one song do. */
function soundOf(recording: number, track: number): string {
  const song = new Chance(recording);
  const noise = new Chance(-track);
  let word = song.whole(-(2 ** 31), 2 ** 31 - 1);
  const words = Int32Array.from({ length: 948 }, () => {
    for (let changes = song.whole(1, 4); changes > 0; changes -= 1) word ^= 1 << song.whole(0, 31);
    return noise.happens(0.1) ? word ^ (1 << noise.whole(0, 31)) : word;
  });
  return packFingerprint(words);
}
