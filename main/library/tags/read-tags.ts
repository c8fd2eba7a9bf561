import { extname, parse } from 'node:path';
import { type IAudioMetadata, parseFromTokenizer } from 'music-metadata';
import { toldAs } from '../../../common/failures';
import type { TrackTags } from '../../../common/library';
import type { SeratoMarkersData } from '../../dj/program-markers';
import { SeratoBeatGridReader } from '../../dj/serato/markers/beat-grid';
import type { MarkerLog } from '../../dj/serato/markers/marker-log';
import { SeratoMarkers2Reader } from '../../dj/serato/markers/markers2-reader';
import type { NativeFrames } from '../../dj/serato/markers/native-frames';
import { type ChunkContainer, chunkSize, readChunks } from '../../files/formats/chunks';
import { readId3Frames } from '../../files/formats/id3';
import { textsIn } from '../../files/formats/id3-frames';
import { containerOf } from '../../files/formats/id3-places';
import { findWholeEnd } from '../../files/formats/mp4-atoms';
import type { ReadAt } from '../../files/formats/read-at';
import { AudioFile } from './audio-file';
import { readMp3EncoderDelay } from './mp3-encoder-delay';
import { findHugeTexts, readPlainId3 } from './plain-id3';
import { readProgramStream } from './program-stream';
import { readQuickTime } from './quicktime';
import { buildTrackTags, withoutHugeTexts } from './track-tags';

/** What one file says about itself. */
export interface AudioMetadata {
  tags: TrackTags;
  /** Left out when the file has none. */
  seratoMarkers?: SeratoMarkersData;
  beatGrid?: BeatGrid;
}

interface BeatGrid {
  /** Seconds from the first sample that is heard. */
  firstBeat: number;
  bpm: number;
}

const DEFAULT_SAMPLE_RATE = 44_100;

/** Reads tags, technical data and Serato's markers. Fails when the file cannot be understood. */
export async function extractMetadata(path: string, log: MarkerLog): Promise<AudioMetadata> {
  const file = new AudioFile(path);
  try {
    const metadata = await readFormat(file, path, log);
    const { duration, sampleRate, title } = metadata.tags;
    if (!duration && !sampleRate) throw toldAs('damaged', 'There is no sound in it');
    if (title) return metadata;
    log.warn(`No title in ${path}: it goes by its name`);
    return { ...metadata, tags: { ...metadata.tags, title: parse(path).name } };
  } finally {
    file.closeFile();
  }
}

async function readFormat(file: AudioFile, path: string, log: MarkerLog): Promise<AudioMetadata> {
  const { size } = file.fileInfo;
  if (extname(path).toLowerCase() === '.vob') return { tags: await readProgramStream(file.read, size) };
  const id3 = await readPlainId3(file.read);
  if (id3) file.replaceFront(id3.size, id3.bytes);
  const container = containerOf(await file.read(0, 12));
  // Some go by another ending: WAV files with the sound of an MP3 file, for example.
  if (container) file.fileInfo.mimeType = container === 'RIFF' ? 'audio/wav' : 'audio/aiff';
  if (container) await hideHugeTexts(file, container);
  const metadata = await parseTolerantly(file);
  const frames = metadata.native as unknown as NativeFrames;
  const tags = buildTrackTags(metadata, size);
  const isCut = tags.genre?.some((genre) => genre !== genre.trim()) ?? id3 !== undefined;
  if (container || isCut) tags.genre = await readGenres(file.read, tags.genre);
  const isOldFilm = metadata.format.container?.startsWith('qt') && !tags.duration;
  return {
    tags: withoutHugeTexts(isOldFilm ? { ...tags, ...(await readQuickTime(file.read, size)) } : tags),
    seratoMarkers: new SeratoMarkers2Reader(log).readFromNativeFrames(frames) ?? undefined,
    beatGrid: readBeatGrid(path, frames, metadata.format.sampleRate, log),
  };
}

/** The metadata reader passes over frames that it does not know by their names. */
async function hideHugeTexts(file: AudioFile, container: ChunkContainer): Promise<void> {
  const tags = (await readChunks(file.read, container)).filter(({ name }) => name.toUpperCase() === 'ID3 ');
  for (const { start, size } of tags)
    for (const place of findHugeTexts(file.read(start, size))) file.correct(start + place, Buffer.from('X'));
}

/** The metadata reader refuses some files for a fault that every other program passes over. */
async function parseTolerantly(file: AudioFile): Promise<IAudioMetadata> {
  const options = { duration: true, skipCovers: true };
  try {
    return await parseFromTokenizer(file, options);
  } catch (error) {
    const start = file.read(0, 12);
    const isHidden =
      (start.toString('latin1', 4, 8) === 'ftyp' && (await hideCutEnd(file))) ||
      (containerOf(start) === 'RIFF' && (await evenOutLists(file)));
    if (!isHidden) throw error;
    file.setPosition(0);
    return parseFromTokenizer(file, options);
  }
}

/** An MP4 file that was cut off in its sound can have all tags in front of that. */
async function hideCutEnd(file: AudioFile): Promise<boolean> {
  const { size } = file.fileInfo;
  const wholeEnd = await findWholeEnd(file.read, size);
  if (wholeEnd === 0 || wholeEnd === size) return false;
  file.fileInfo.size = wholeEnd;
  return true;
}

/** Some programs leave the byte that fills up the last text of a WAV file out of the length of all texts. */
async function evenOutLists(file: AudioFile): Promise<boolean> {
  const chunks = await readChunks(file.read, 'RIFF');
  const odd = chunks.filter(({ name, start, size, end }) => name === 'LIST' && size % 2 === 1 && end > start + size);
  for (const { start, size } of odd) file.correct(start - 4, chunkSize(size + 1, 'RIFF'));
  return odd.length > 0;
}

/**
 * ID3 tags may name a genre by its number, with or without parentheses. The metadata reader takes all parentheses for such
 * numbers, and of "Techno (Peak Time / Driving)" leaves "Techno ": then the text counts as it stands. It also drops a
 * number that stands for no genre. Most such numbers are years.
 */
async function readGenres(read: ReadAt, named: string[] = []): Promise<string[] | undefined> {
  const frame = (await readId3Frames(read)).find(({ id }) => id === 'TCON');
  const written = frame ? textsIn(frame).flatMap((genre) => genre.trim().replace(/^\(\(/, '(') || []) : [];
  const isNamed = named.length > 0 && written.every((genre) => /^\(?\d+\)?$/.test(genre));
  const genres = isNamed ? named.map((genre) => genre.trim()) : written.filter((genre) => !/^\(\d+\)$/.test(genre));
  return genres.length > 0 ? genres : undefined;
}

function readBeatGrid(path: string, frames: NativeFrames, sampleRate: number | undefined, log: MarkerLog) {
  const first = new SeratoBeatGridReader(log).readFromNativeFrames(frames)?.markers[0];
  if (!first || !Number.isFinite(first.position) || !Number.isFinite(first.bpm) || first.bpm <= 0) return undefined;
  const isMp3 = path.toLowerCase().endsWith('.mp3');
  const delay = isMp3 ? readMp3EncoderDelay(path, frames, log).delaySamples / (sampleRate || DEFAULT_SAMPLE_RATE) : 0;
  return { firstBeat: Math.max(0, first.position - delay), bpm: first.bpm };
}
