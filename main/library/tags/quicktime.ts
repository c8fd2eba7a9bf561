import type { TrackTags } from '../../../common/library';
import { type Atom, atomsOf, readMovieAtom } from '../../files/formats/mp4-atoms';
import type { ReadAt } from '../../files/formats/read-at';

/**
 * Length and tags of a QuickTime film in the forms of its own, which the metadata reader passes over: it knows the
 * younger ones that films share with MP4.
 */
export async function readQuickTime(read: ReadAt, fileSize: number): Promise<TrackTags> {
  const movie = await readMovieAtom(read, fileSize);
  const parts = [...atomsOf(movie ?? Buffer.alloc(0))];
  const header = parts.find(({ type }) => type === 'mvhd')?.content;
  const duration = header && durationIn(header);
  const texts = new Map(parts.filter(({ type }) => type === 'udta').flatMap(({ content }) => [...textsIn(content)]));
  const list = (type: string) => texts.get(type)?.split('; ');
  return {
    title: texts.get('\xa9nam'),
    artist: list('\xa9ART'),
    album: texts.get('\xa9alb'),
    genre: list('\xa9gen'),
    year: Number.parseInt(texts.get('\xa9day') ?? '', 10) || undefined,
    comment: texts.get('\xa9cmt'),
    composer: list('\xa9wrt'),
    duration,
    bitrate: duration && Math.round((fileSize * 8) / duration / 1000),
  };
}

/** Version and flags, two dates, then the units of a second and the length in them. Version 1 has longer fields. */
function durationIn(header: Buffer): number | undefined {
  const isLong = header[0] === 1;
  if (header.length < (isLong ? 32 : 20)) return undefined;
  const units = header.readUInt32BE(isLong ? 20 : 12);
  const length = isLong ? Number(header.readBigUInt64BE(24)) : header.readUInt32BE(16);
  return units > 0 && length > 0 ? length / units : undefined;
}

/** Each text follows its length and a language. */
function* textsIn(userData: Buffer): Generator<[string, string]> {
  for (const { type, content } of atomsOf(userData) as Iterable<Atom>) {
    if (!type.startsWith('\xa9') || content.length < 4) continue;
    yield [type, content.toString('utf8', 4, 4 + content.readUInt16BE(0))];
  }
}
