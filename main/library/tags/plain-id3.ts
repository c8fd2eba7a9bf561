import { textFrame, textsIn } from '../../files/id3-frames';
import { findLeadingTags, type TagPlace } from '../../files/id3-places';
import { buildId3Tag, upgradeId3Tag } from '../../files/id3-tag';
import type { ReadAt } from '../../files/read-at';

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

function plainTag({ tag }: TagPlace): Buffer {
  const { version, frames } = upgradeId3Tag(tag);
  const plain = frames
    .filter(({ id }) => id !== 'APIC')
    .map((frame) =>
      frame.id === 'TCON'
        ? textFrame('TCON', textsIn(frame).map(escapeParentheses), version)
        : { id: frame.id, content: frame.content },
    );
  return buildId3Tag({ version, frames: plain, isUnsynchronised: false, rest: Buffer.alloc(0) });
}

/** A genre may begin with numbers in parentheses that stand for names. All others are doubled, or they would count as such. */
function escapeParentheses(genre: string): string {
  const [numbers = ''] = /^(\((\d+|RX|CR)\))*/.exec(genre) ?? [];
  const text = genre.slice(numbers.length).replace(/^\(\(/, '(');
  return numbers + text.replaceAll('(', '((');
}
