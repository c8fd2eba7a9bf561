/*
 * Makes playable music files by having ffmpeg synthesize them. Names, formats, tags and lengths
 * are all settled first, in a fixed order of draws from a seeded Chance; only then do several
 * ffmpeg processes run side by side, so their timing cannot change what is made. The damaged files
 * come last, since they are made from finished ones.
 */
import { execFile } from 'node:child_process';
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { availableParallelism } from 'node:os';
import { dirname, extname, join } from 'node:path';
import { promisify } from 'node:util';
import { Chance } from './chance';
import { freePath, songFileName } from './file-names';
import { collectSongs, type Song } from './songs';

const run = promisify(execFile);

const SONGS = 300;
const LONG_SECONDS = 240;

interface Format {
  extension: string;
  /** How many songs are of this kind, in proportion to the others. */
  share: number;
  /**
   * Arguments for the output, placed after the inputs. With an empty list ffmpeg chooses by the
   * file's extension. A -c:v among them also makes record add a picture.
   */
  codec: string[];
  /** How this format calls the tags that ffmpeg has no common name for. */
  names?: { bpm?: string; key?: string; remixer?: string; label?: string };
}

/**
 * Frame names of ID3v2, which ffmpeg writes as they stand.
 */
const ID3 = { bpm: 'TBPM', key: 'TKEY', remixer: 'TPE4', label: 'TPUB' };
const VORBIS = { bpm: 'BPM', key: 'INITIALKEY', remixer: 'REMIXER', label: 'LABEL' };
/**
 * A second input with a moving test picture. It has no end of its own, so without -shortest ffmpeg
 * would not stop when the sound does.
 */
const PICTURE = ['-f', 'lavfi', '-i', 'testsrc=size=160x90:rate=5', '-shortest'];

/** All that ffmpeg can write of what the library takes in: it has no writer for APE and CDG. */
const FORMATS: Format[] = [
  { extension: 'mp3', share: 12, codec: ['-b:a', '320k'], names: ID3 },
  { extension: 'mp3', share: 2, codec: ['-q:a', '2', '-id3v2_version', '3'], names: ID3 },
  { extension: 'flac', share: 4, codec: [], names: VORBIS },
  { extension: 'm4a', share: 4, codec: ['-c:a', 'aac', '-b:a', '256k'] },
  { extension: 'm4a', share: 1, codec: ['-c:a', 'alac'] },
  { extension: 'wav', share: 2, codec: [] },
  { extension: 'aiff', share: 2, codec: ['-write_id3v2', '1'], names: ID3 },
  { extension: 'aif', share: 1, codec: ['-write_id3v2', '1'], names: ID3 },
  { extension: 'ogg', share: 1, codec: ['-c:a', 'libvorbis'], names: VORBIS },
  { extension: 'wma', share: 1, codec: ['-c:a', 'wmav2'], names: { bpm: 'WM/BeatsPerMinute', key: 'WM/InitialKey' } },
  { extension: 'aac', share: 1, codec: ['-write_id3v2', '1'], names: ID3 },
  { extension: 'mp2', share: 1, codec: [] },
  { extension: 'm4p', share: 1, codec: ['-c:a', 'aac', '-f', 'ipod'] },
  { extension: 'mp4', share: 1, codec: ['-c:a', 'aac', '-c:v', 'mpeg4'] },
  { extension: 'm4v', share: 1, codec: ['-c:a', 'aac', '-c:v', 'mpeg4', '-f', 'mp4'] },
  { extension: 'mov', share: 1, codec: ['-c:a', 'aac', '-c:v', 'mpeg4'] },
  { extension: 'vob', share: 1, codec: ['-ar', '48000', '-c:a', 'ac3', '-c:v', 'mpeg2video'] },
];
/**
 * Each format stands here as often as its share says, so a plain pick is a weighted one: the first
 * mp3 fills 12 of 37 places, which is about 97 of 300 songs.
 */
const SPREAD = FORMATS.flatMap((format) => Array.from({ length: format.share }, () => format));

/** Names that have troubled somebody's program before. */
const ODD_NAMES = [
  'Wait....mp3',
  '100% #1 & more?.mp3',
  ' leading blank and \'quotes\' "too".mp3',
  'ALL CAPS.MP3',
  'Cafe\u0301 (decomposed).flac',
  'Café (composed).flac',
  '🎧 party 🎉.m4a',
  `${'long '.repeat(45)}name.mp3`,
  'no tags at all.mp3',
];

/**
 * Each is made from the bytes of the odd file named in whole, which must be one of ODD_NAMES or
 * reading it fails. The last one copies the file before filling bytes 14 to 213, which leaves the
 * ten bytes of the ID3 header as they were.
 */
export const DAMAGED: { name: string; whole: string; damage(file: Buffer): Buffer }[] = [
  { name: 'empty.mp3', whole: 'ALL CAPS.MP3', damage: () => Buffer.alloc(0) },
  { name: 'text.mp3', whole: 'ALL CAPS.MP3', damage: () => Buffer.from('This was never music.\n') },
  { name: 'half a header.flac', whole: 'Café (composed).flac', damage: (file) => file.subarray(0, 30) },
  { name: 'cut off.mp3', whole: 'ALL CAPS.MP3', damage: (file) => file.subarray(0, file.length / 3) },
  { name: 'tags overwritten.mp3', whole: 'ALL CAPS.MP3', damage: (file) => Buffer.from(file).fill(0xee, 14, 214) },
];

interface Recording {
  path: string;
  format: Format;
  tags: Partial<Song['tags']>;
  seconds: number;
}

/** Songs of all formats, as they come from shops, friends and old disks: some without tags, some damaged. */
export async function makeNewMusic(folder: string, seed: number): Promise<void> {
  // Another seed than makeLibraries uses, so that the new songs do not repeat its sequence of
  // draws.
  const chance = new Chance(seed + 1);
  const songs = collectSongs(chance);
  const taken = new Set<string>();
  // The songs and the picks below share one Chance, so the order of these lines is part of the
  // result. Every twentieth song is long, 15 in all, and draws no length.
  const recordings = Array.from({ length: SONGS }, (_, index): Recording => {
    const { tags } = songs.next().value;
    const format = chance.pick(SPREAD);
    const name = songFileName(tags, format.extension);
    return {
      path: freePath(taken, join(folder, format.extension.toUpperCase(), name)),
      format,
      tags,
      seconds: index % 20 === 0 ? LONG_SECONDS : chance.whole(4, 12),
    };
  });
  const odd = ODD_NAMES.map((name): Recording => {
    // The first format with that extension is taken, so ALL CAPS.MP3 gets the codec of the first
    // mp3 entry.
    const format = SPREAD.find(({ extension }) => `.${extension}` === extname(name).toLowerCase());
    if (!format) throw new Error(`No format for ${name}`);
    const { tags } = songs.next().value;
    return { path: join(folder, 'Odd', name), format, tags: name.startsWith('no tags') ? {} : tags, seconds: 5 };
  });
  await recordAll([...recordings, ...odd]);
  for (const { name, whole, damage } of DAMAGED) {
    writeFileSync(join(folder, 'Odd', name), damage(readFileSync(join(folder, 'Odd', whole))));
  }
}

async function recordAll(recordings: Recording[]): Promise<void> {
  for (const { path } of recordings) mkdirSync(dirname(path), { recursive: true });
  // All workers loop over this one iterator, so each recording is handed out once and a worker
  // that is done takes the next. An array in its place would have every worker record everything.
  const waiting = recordings.values();
  await Promise.all(
    Array.from({ length: availableParallelism() }, async () => {
      for (const recording of waiting) await record(recording);
    }),
  );
}

async function record({ path, format, tags, seconds }: Recording): Promise<void> {
  // No shell is involved, so quotes, # and & in names and tags reach ffmpeg unchanged. Without -y
  // it would ask before replacing a file.
  await run('ffmpeg', [
    ...['-v', 'error', '-y', '-f', 'lavfi', '-i', music(tags.bpm ?? 120, seconds)],
    ...(format.codec.includes('-c:v') ? PICTURE : []),
    ...metadata(format, tags),
    ...format.codec,
    path,
  ]);
}

/**
 * A tag for which the format has no name lands under the empty key, where such tags overwrite each
 * other, and is dropped below along with empty values. An m4a therefore gets seven tags at most,
 * without tempo, key, remixer or label.
 */
function metadata({ names = {} }: Format, tags: Recording['tags']): string[] {
  const values = {
    title: tags.title,
    artist: tags.artist?.join('; '),
    album: tags.album,
    genre: tags.genre?.[0],
    date: tags.year,
    track: tags.trackNumber,
    comment: tags.comment,
    [names.bpm ?? '']: tags.bpm,
    [names.key ?? '']: tags.key,
    [names.remixer ?? '']: tags.remixer?.[0],
    [names.label ?? '']: tags.label,
  };
  return Object.entries(values).flatMap(([name, value]) => (name && value ? ['-metadata', `${name}=${value}`] : []));
}

/** One bar of drums, bass and a chord at the song's tempo, over and over. */
function music(bpm: number, seconds: number): string {
  // At 120 BPM a beat lasts 0.5 s, a bar 2 s or 88,200 samples, and the root is 41 + 840 % 40 = 41
  // Hz. The root stays between 41 and 80 Hz.
  const beat = 60 / bpm;
  const bar = 4 * beat;
  const root = 41 + (Math.round(bpm * 7) % 40);
  const inBeat = `mod(t,${beat})`;
  const sound = [
    `0.6*sin(2*PI*(45+9*exp(-30*${inBeat}))*${inBeat})*exp(-7*${inBeat})`,
    `0.12*(2*random(0)-1)*exp(-40*mod(t+${beat / 2},${beat}))`,
    `0.2*sin(2*PI*${root}*(1+0.335*gt(t,${bar / 2}))*t)`,
    ...[4, 4.76, 6].map((tone) => `0.04*sin(2*PI*${root * tone}*t)`),
  ].join('+');
  const samples = Math.round(bar * 44_100);
  // Only one bar is computed; aloop repeats it without end and atrim cuts it to length. The quotes
  // keep ffmpeg from reading the commas in the formula as breaks between filters.
  return `aevalsrc='${sound}':s=44100:d=${bar},aloop=loop=-1:size=${samples},atrim=duration=${seconds}`;
}
