import { extname } from 'node:path';
import type { TrackTags } from '../../../common/library';
import type { SeratoText } from './tlv';

/** A library track on its way into "database V2". */
export interface SeratoDatabaseInput {
  filePath: string;
  tags?: TrackTags | null;
  /** When it entered the library. */
  createdAt?: Date;
  id?: number;
}

/** The tags that can be set one by one, in the order in which they are written. */
const METADATA_TAG_MAP = {
  title: 'tsng',
  artist: 'tart',
  album: 'talb',
  genre: 'tgen',
  bpm: 'tbpm',
  key: 'tkey',
  comment: 'tcom',
  grouping: 'tgrp',
  label: 'tlbl',
  year: 'ttyr',
} as const;
export type SeratoDatabaseField = keyof typeof METADATA_TAG_MAP;
export type SeratoDatabaseFields = Partial<Record<SeratoDatabaseField, string | number | readonly string[]>>;

const FILE_TYPES: Record<string, string> = {
  '.mp3': 'mp3',
  '.m4a': 'quicktime',
  '.aac': 'quicktime',
  '.mp4': 'quicktime',
  '.alac': 'quicktime',
  '.aiff': 'aiff',
  '.aif': 'aiff',
  '.wav': 'wave',
  '.ogg': 'oggvorbis',
  '.flac': 'flac',
  '.wma': 'wma',
};

/** Serato's name for a kind of file, if it has one. */
function getSeratoFileType(path: string): string | undefined {
  return FILE_TYPES[extname(path).toLowerCase()];
}

/** What a new entry says of a track. `storedPath` is its path as "database V2" holds it. */
export function createTrackEntry(track: SeratoDatabaseInput, storedPath: string): SeratoText[] {
  const type = getSeratoFileType(track.filePath);
  const { tags, createdAt } = track;
  return [
    ...(type ? [['ttyp', type] as const] : []),
    ['pfil', storedPath],
    ...buildMetadataEntries(tags),
    ...(tags && createdAt ? [['tadd', String(Math.floor(createdAt.getTime() / 1000))] as const] : []),
  ];
}

/** The tags that are not empty. */
export function buildMetadataEntries(tags: TrackTags | null | undefined): SeratoText[] {
  if (!tags) return [];
  const { title, album, duration, fileSize, bpm, comment, grouping, label, year, key } = tags;
  const texts: [tag: string, text: string | undefined | false | 0][] = [
    ['tsng', title],
    ['tart', tags.artist?.join(', ')],
    ['talb', album],
    ['tgen', tags.genre?.join(', ')],
    ['tlen', duration && formatSeratoDuration(duration)],
    ['tsiz', fileSize && formatSeratoFileSize(fileSize)],
    ['tbpm', bpm && formatTempo(bpm)],
    ['tcom', comment],
    ['tgrp', grouping],
    ['tlbl', label],
    ['ttyr', year && String(year)],
    ['tkey', key],
  ];
  return texts.flatMap(([tag, text]) => (text ? [[tag, text] as const] : []));
}

/** Tags as an edit gives them, in the order in which they are written. An empty text clears one. */
export function fieldEntries(fields: SeratoDatabaseFields): SeratoText[] {
  return writtenFields(fields).map((field) => {
    const value = fields[field] ?? '';
    const text = field === 'bpm' && typeof value === 'number' ? formatTempo(value) : String(value);
    return [METADATA_TAG_MAP[field], typeof value === 'object' ? value.join(', ') : text];
  });
}

/** The fields that "database V2" has a place for. */
export function writtenFields(fields: SeratoDatabaseFields): SeratoDatabaseField[] {
  return (Object.keys(METADATA_TAG_MAP) as SeratoDatabaseField[]).filter((field) => fields[field] !== undefined);
}

/** Minutes, seconds and hundredths, as in "04:05.30". */
function formatSeratoDuration(seconds: number): string {
  const hundredths = Math.round(seconds * 100);
  const two = (value: number) => String(Math.floor(value)).padStart(2, '0');
  return `${two(hundredths / 6000)}:${two((hundredths / 100) % 60)}.${two(hundredths % 100)}`;
}

function formatSeratoFileSize(bytes: number): string {
  return `${(bytes / 1024 ** 2).toFixed(1)}MB`;
}

function formatTempo(bpm: number): string {
  return bpm.toFixed(2);
}
