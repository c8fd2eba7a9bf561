import { extname, parse } from 'node:path';
import { parseFromTokenizer } from 'music-metadata';
import type { TrackTags } from '../../../common/library';
import type { SeratoMarkersData } from '../../dj/markers';
import { SeratoBeatGridReader } from '../../dj/serato/beat-grid';
import type { MarkerLog } from '../../dj/serato/marker-log';
import { SeratoMarkers2Reader } from '../../dj/serato/markers2-reader';
import type { NativeFrames } from '../../dj/serato/native-frames';
import { AudioFile } from './audio-file';
import { readMp3EncoderDelay } from './mp3-encoder-delay';
import { readProgramStream } from './program-stream';
import { readQuickTime } from './quicktime';
import { buildTrackTags } from './track-tags';

/** What one file says about itself. */
export interface AudioMetadata {
  tags: TrackTags;
  /** Left out when the file has none. */
  seratoMarkers?: SeratoMarkersData;
  beatGrid?: BeatGrid;
}

export interface BeatGrid {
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
    // A file without a title is known by its name.
    return { ...metadata, tags: { ...metadata.tags, title: metadata.tags.title || parse(path).name } };
  } finally {
    file.closeFile();
  }
}

async function readFormat(file: AudioFile, path: string, log: MarkerLog): Promise<AudioMetadata> {
  const { size } = file.fileInfo;
  if (extname(path).toLowerCase() === '.vob') return { tags: await readProgramStream(file.read, size) };
  const metadata = await parseFromTokenizer(file, { duration: true, skipCovers: true });
  const frames = metadata.native as unknown as NativeFrames;
  const tags = buildTrackTags(metadata, size);
  const isOldFilm = metadata.format.container?.startsWith('qt') && !tags.duration;
  return {
    tags: isOldFilm ? { ...tags, ...(await readQuickTime(file.read, size)) } : tags,
    seratoMarkers: new SeratoMarkers2Reader(log).readFromNativeFrames(frames) ?? undefined,
    beatGrid: readBeatGrid(path, frames, metadata.format.sampleRate, log),
  };
}

function readBeatGrid(path: string, frames: NativeFrames, sampleRate: number | undefined, log: MarkerLog) {
  const first = new SeratoBeatGridReader(log).readFromNativeFrames(frames)?.markers[0];
  if (!first || !Number.isFinite(first.position) || !Number.isFinite(first.bpm) || first.bpm <= 0) return undefined;
  const isMp3 = path.toLowerCase().endsWith('.mp3');
  const delay = isMp3 ? readMp3EncoderDelay(path, frames, log).delaySamples / (sampleRate || DEFAULT_SAMPLE_RATE) : 0;
  return { firstBeat: Math.max(0, first.position - delay), bpm: first.bpm };
}
