import { textFrame, textsIn } from '../../files/formats/id3-frames';
import { findLeadingTags, type TagPlace } from '../../files/formats/id3-places';
import { buildId3Tag, HEADER_SIZE, type Id3Frame, readSyncSafeInt, upgradeId3Tag } from '../../files/formats/id3-tag';
import type { ReadAt } from '../../files/formats/read-at';
import { LONGEST_TEXT } from './longest-text';

/**
 * The ID3 tags in front of the sound in the plainest form, and how many bytes of the file they stand for. The metadata
 * reader misreads what older programs wrote: bytes kept apart, packed frames, sizes of another version. Pictures are
 * left out.
 */
export async function readPlainId3(read: ReadAt): Promise<{ bytes: Buffer; size: number } | undefined> {
  const places = await findLeadingTags(read);
  const last = places.at(-1);
  return last && { bytes: Buffer.concat(places.map(plainTag)), size: last.end };
}

/** The newest version of these tags parts no names at a slash: "Ann / Bob" stays as it is. */
function plainTag({ tag }: TagPlace): Buffer {
  const version = 4;
  const { frames } = upgradeId3Tag(tag);
  const plain = frames
    .filter((frame) => frame.id !== 'APIC' && !isHuge(frame))
    .map((frame) =>
      frame.id === 'TCON'
        ? textFrame('TCON', textsIn(frame).map(escapeParentheses), version)
        : { id: frame.id, content: frame.content },
    );
  return buildId3Tag({ version, frames: plain, isUnsynchronised: false, rest: Buffer.alloc(0) });
}

/** A million names in one text take up gigabytes once they are split. Only what DJ programs keep in objects is that long. */
const isHuge = ({ id, content }: Pick<Id3Frame, 'id' | 'content'>) =>
  id !== 'GEOB' && content.length > 2 * LONGEST_TEXT;

/** Where the names of such texts stand in a tag that is read as it is, as in AIFF and WAV files. */
export function findHugeTexts(tag: Buffer): number[] {
  const places: number[] = [];
  for (let position = HEADER_SIZE; position + HEADER_SIZE < tag.length; ) {
    const size = tag[3] === 4 ? readSyncSafeInt(tag, position + 4) : tag.readUInt32BE(position + 4);
    const end = position + HEADER_SIZE + size;
    const id = tag.toString('latin1', position, position + 4);
    if (isHuge({ id, content: tag.subarray(position + HEADER_SIZE, end) })) places.push(position);
    position = end;
  }
  return places;
}

/** A genre may begin with numbers in parentheses that stand for names. All others are doubled, or they would count as such. */
function escapeParentheses(genre: string): string {
  const [numbers = ''] = /^(\((\d+|RX|CR)\))*/.exec(genre) ?? [];
  const text = genre.slice(numbers.length).replace(/^\(\(/, '(');
  return numbers + text.replaceAll('(', '((');
}
