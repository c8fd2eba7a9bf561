import { basename } from 'node:path';
import type { IAudioMetadata } from 'music-metadata';
import type { TrackTags } from '../../../common/library';
import type { NativeFrames } from '../../dj/serato/native-frames';

/** What is known of a file that nobody can read: its name, up to the first dot. */
export function fallbackTags(path: string): TrackTags {
  const name = basename(path);
  return { title: name.split('.')[0] || name };
}

/** The library's tag set from what the metadata reader found. Values that the file does not have are undefined. */
export function buildTrackTags(metadata: IAudioMetadata, fileSize: number): TrackTags {
  const { common, format } = metadata;
  const frames = metadata.native as unknown as NativeFrames;
  return {
    artist: texts(asWritten(common.artists ?? common.artist, ['TPE1', 'TP1'], metadata), frames),
    title: text(common.title, frames),
    // The metadata reader cuts the fraction off.
    bpm: numberIn(frames, ['tbpm', 'bpm', 'tmpo', 'tempo', 'wm/beatsperminute']) ?? common.bpm,
    key: common.key ?? textIn(frames, ['initialkey', 'initial key', 'tkey', 'key']),
    year: common.year ?? numberIn(frames, ['date', 'year']),
    genre: texts(common.genre, frames),
    album: text(common.album, frames),
    label: common.label?.[0],
    grouping: common.grouping ?? textIn(frames, ['grouping']),
    comment: text(common.comment?.[0]?.text, frames) ?? textIn(frames, ['comment']),
    composer: texts(asWritten(common.composer, ['TCOM', 'TCM'], metadata), frames),
    remixer: texts(asWritten(common.remixer, ['TPE4', 'TP4'], metadata), frames),
    trackNumber: common.track.no ?? undefined,
    playCount: extractPlayCount(frames),
    rating: stars(common.rating?.[0]?.rating),
    sampleRate: format.sampleRate ?? 0,
    bitrate: format.bitrate ? Math.round(format.bitrate / 1000) : undefined,
    duration: format.duration,
    fileSize,
    acoustid_id: common.acoustid_id,
    acoustid_fingerprint: common.acoustid_fingerprint,
  };
}

function texts(value: string | string[] | undefined, frames: NativeFrames): string[] | undefined {
  const list = [value ?? []].flat().flatMap((item) => text(item, frames) || []);
  return list.length > 0 ? list : undefined;
}

/**
 * The tags of WAV files name no encoding. The metadata reader takes them for Latin-1, while today's programs write
 * UTF-8; a Latin-1 text with accents is hardly ever valid UTF-8.
 */
function text(value: string | undefined, frames: NativeFrames): string | undefined {
  if (!value || !frames.exif || !/[\x80-\xff]/.test(value)) return value;
  try {
    return new TextDecoder('utf-8', { fatal: true }).decode(Buffer.from(value, 'latin1'));
  } catch {
    return value;
  }
}

/**
 * Before version 2.4, an ID3 tag may list names with slashes between them, and the metadata reader splits there.
 * Hardly any program lists them so, but "AC/DC" is one band.
 */
function asWritten(value: string | string[] | undefined, ids: string[], { native, quality }: IAudioMetadata) {
  const listed = [...(native['ID3v2.3'] ?? []), ...(native['ID3v2.2'] ?? [])].filter(({ id }) => ids.includes(id));
  const written = listed.map((frame) => String(frame.value)).join('/');
  const isSplit = listed.length > 1 && Array.isArray(value) && value.join('/') === written;
  const isList = quality.warnings.some(({ message }) =>
    ids.some((id) => message.includes(`${id} uses non standard null`)),
  );
  return isSplit && !isList ? written : value;
}

/** A value that programs keep in fields of many names, of which the metadata reader knows only some. */
function textIn(frames: NativeFrames, names: string[]): string | undefined {
  for (const { id, value } of Object.values(frames).flatMap((list) => list ?? [])) {
    const name = id.slice(id.lastIndexOf(':') + 1).toLowerCase();
    if (names.includes(name) && (typeof value === 'string' || typeof value === 'number')) return String(value);
  }
  return undefined;
}

function numberIn(frames: NativeFrames, names: string[]): number | undefined {
  return Number.parseFloat(textIn(frames, names) ?? '') || undefined;
}

/** Whole stars from a rating between 0 and 1, where 0 is none. */
function stars(rating: number | undefined): number | undefined {
  return rating ? Math.min(Math.max(Math.round(rating * 5), 1), 5) : undefined;
}

/** The first counter found decides. */
function extractPlayCount(frames: NativeFrames): number | undefined {
  for (const { id, value } of Object.values(frames).flatMap((list) => list ?? [])) {
    const counter = id === 'POPM' ? (value as { counter?: number } | undefined)?.counter : undefined;
    if (counter) return counter;
    const count = id === 'PLAY_COUNTER' || id === 'PCNT' ? Number.parseInt(String(value), 10) : Number.NaN;
    if (!Number.isNaN(count)) return count;
  }
  return undefined;
}
