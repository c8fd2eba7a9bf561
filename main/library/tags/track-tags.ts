import { basename } from 'node:path';
import type { IAudioMetadata } from 'music-metadata';
import type { TrackTags } from '../../../common/library';
import type { NativeFrames } from '../../dj/serato/markers/native-frames';
import { ID3_STARS } from '../../files/formats/id3-names';
import { ASF_NAMES, joinNames, MP4_NAMES, type NamesField, splitNames } from '../../files/formats/joined-names';
import { LONGEST_TEXT } from './longest-text';

/** What is known of a file that nobody can read: its name, up to the first dot. */
export function fallbackTags(path: string): TrackTags {
  const name = basename(path);
  return { title: name.split('.')[0] || name };
}

/** Without the texts that are too long. */
export function withoutHugeTexts(tags: TrackTags): TrackTags {
  const isHuge = (value: unknown) =>
    (typeof value === 'string' || Array.isArray(value)) && lengthOf(value) > LONGEST_TEXT;
  return Object.fromEntries(Object.entries(tags).filter(([, value]) => !isHuge(value)));
}

const lengthOf = (value: string | string[]) => [value].flat().reduce((sum, text) => sum + text.length, 0);

/** The library's tag set from what the metadata reader found. Values that the file does not have are undefined. */
export function buildTrackTags(metadata: IAudioMetadata, fileSize: number): TrackTags {
  const { common, format } = metadata;
  const frames = metadata.native as unknown as NativeFrames;
  const fields = fieldsByName(metadata);
  return {
    artist: names('artist', asWritten(common.artists ?? common.artist, ['TPE1', 'TP1'], metadata), frames),
    title: text(common.title, frames),
    // The metadata reader cuts the fraction off.
    bpm: numberIn(fields, ['tbpm', 'tbp', 'bpm', 'tmpo', 'tempo', 'wm/beatsperminute']) ?? (common.bpm || undefined),
    key: common.key ?? textIn(fields, ['initialkey', 'initial key', 'tkey', 'tke', 'key']),
    year: common.year ?? numberIn(fields, ['date', 'year']),
    genre: names('genre', common.genre, frames),
    album: text(common.album, frames),
    label: common.label?.[0] ?? textIn(fields, ['publisher']),
    grouping: common.grouping ?? textIn(fields, ['grouping']),
    comment: text(plainComment(metadata), frames) ?? textIn(fields, ['comment']),
    composer: names('composer', asWritten(common.composer, ['TCOM', 'TCM'], metadata), frames),
    remixer: texts(
      asWritten(common.remixer ?? textIn(fields, ['tp4', 'remixedby']), ['TPE4'], metadata),
      frames,
    )?.flatMap(splitNames),
    trackNumber: common.track.no ?? undefined,
    playCount: extractPlayCount(frames),
    rating: id3Stars(frames) ?? stars(common.rating?.[0]?.rating),
    sampleRate: format.sampleRate ?? 0,
    bitrate: format.bitrate ? Math.round(format.bitrate / 1000) : undefined,
    duration: format.duration,
    fileSize,
    acoustid_id: common.acoustid_id,
    acoustid_fingerprint: common.acoustid_fingerprint ?? textIn(fields, ['acoustid_fingerprint']),
  };
}

/** Programs keep values of their own among the comments, iTunes technical ones. What a user wrote has no name. */
function plainComment({ common: { comment = [] }, native }: IAudioMetadata): string | undefined {
  const entry = native.vorbis?.find(({ id }) => id.toUpperCase() === 'COMMENT');
  if (entry) return String(entry.value);
  const comments = comment.filter(({ descriptor }) => !descriptor?.startsWith('iTun'));
  return (comments.find(({ descriptor }) => !descriptor) ?? comments[0])?.text;
}

/** In MP4 and WMA files, one text can hold several. */
function names(field: NamesField, value: string | string[] | undefined, frames: NativeFrames): string[] | undefined {
  const list = texts(value, frames);
  if (!list || !(frames.iTunes || frames.asf)) return list;
  const entries = [...(frames.iTunes ?? []), ...(frames.asf ?? [])];
  const apart = entries.filter(({ id }) => id === MP4_NAMES + field || id === ASF_NAMES + field);
  const written = apart.map((entry) => String(entry.value));
  return joinNames(written) === joinNames(list) ? written : list.flatMap(splitNames);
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
  // A damaged tag may consist of nothing but signs for what cannot be read.
  if (!value || /^[\s\ufffd]*$/.test(value)) return undefined;
  if (!frames.exif || !/[\x80-\xff]/.test(value)) return value;
  try {
    return new TextDecoder('utf-8', { fatal: true }).decode(Buffer.from(value, 'latin1'));
  } catch {
    return value;
  }
}

/** Hardly any program lists names with slashes between them, but "AC/DC" is one band. */
function asWritten(value: string | string[] | undefined, ids: string[], { native, quality }: IAudioMetadata) {
  if (!Array.isArray(value) || value.length < 2) return value;
  const listed = Object.entries(native).flatMap(([format, frames]) => (splitsAtSlash(format) ? frames : []));
  const written = listed.flatMap(({ id, value }) => (ids.includes(id) ? String(value) : [])).join('/');
  return value.join('/') === written && !isWrittenAsList(ids, quality) ? written : value;
}

/** An item of an MP4 file that belongs to one program and can mean anything. */
const isPrivate = (id: string) => id.startsWith('----:') && !id.startsWith('----:com.apple.iTunes:');

/** The plain values of a file by the names of their fields, in small letters and without what precedes a colon. */
function fieldsByName({ native, quality }: IAudioMetadata): Map<string, string> {
  const fields = new Map<string, string>();
  for (const [format, frames] of Object.entries(native)) {
    const parts = new Map<string, string[]>();
    for (const { id, value } of frames) {
      if ((typeof value !== 'string' && typeof value !== 'number') || isPrivate(id)) continue;
      const known = parts.get(id);
      if (known) known.push(String(value));
      else parts.set(id, [String(value)]);
    }
    for (const [id, values] of parts) {
      const name = id.slice(id.lastIndexOf(':') + 1).toLowerCase();
      const isCut = splitsAtSlash(format) && !isWrittenAsList([id.split(':', 1).join()], quality);
      if (!fields.has(name)) fields.set(name, isCut ? values.join('/') : (values[0] ?? ''));
    }
  }
  return fields;
}

/** Before version 2.4, an ID3 tag may list names with slashes between them, and the metadata reader splits there. */
const splitsAtSlash = (format: string) => format === 'ID3v2.3' || format === 'ID3v2.2';

/** Some programs list the values of a frame in the way of version 2.4. */
const isWrittenAsList = (ids: string[], { warnings }: IAudioMetadata['quality']) =>
  warnings.some(({ message }) => ids.some((id) => message.includes(`${id} uses non standard null`)));

/** A value that programs keep in fields of many names, of which the metadata reader knows only some. */
function textIn(fields: Map<string, string>, names: string[]): string | undefined {
  const name = names.find((name) => fields.has(name));
  return name && fields.get(name);
}

function numberIn(fields: Map<string, string>, names: string[]): number | undefined {
  return Number.parseFloat(textIn(fields, names) ?? '') || undefined;
}

/** Every program has a rating of its own in an ID3 tag. That of Serato counts first, since it is the one written here. */
function id3Stars(frames: NativeFrames): number | undefined {
  const ratings = Object.values(frames)
    .flatMap((list) => list ?? [])
    .flatMap(({ id, value }) => (id === 'POPM' ? [value as { email?: string; rating?: number }] : []))
    .filter(({ rating }) => rating);
  const rating = (ratings.find(({ email }) => email === 'Serato') ?? ratings[0])?.rating;
  if (!rating) return undefined;
  const distances = ID3_STARS.map((step) => Math.abs(step - rating));
  return distances.indexOf(Math.min(...distances)) + 1;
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
