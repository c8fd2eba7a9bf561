/*
 * Works out which frames an ID3 tag holds once the fields have new texts. Each field passes
 * through changeField, which picks the frame for it and hands the list on to the next field.
 * Before that frame is replaced, changeUserTexts brings the named texts for the same field up to
 * date. Frames that belong to no changed field pass through as they are.
 */
import type { Id3Change, Id3Frame, Id3Version } from '../../files/formats/id3';
import { commentFrame, commentIn, textFrame, textsIn } from '../../files/formats/id3-frames';
import { ID3_STARS } from '../../files/formats/id3-names';
import { replaceItems } from '../../files/formats/replace-items';
import { type FieldTexts, namesIn, shortYear, type WritableField, withTotal } from './field-texts';

const FRAMES: Partial<Record<WritableField, string>> = {
  title: 'TIT2',
  artist: 'TPE1',
  album: 'TALB',
  genre: 'TCON',
  bpm: 'TBPM',
  key: 'TKEY',
  label: 'TPUB',
  grouping: 'TIT1',
  composer: 'TCOM',
  remixer: 'TPE4',
};
/**
 * The zero byte ends the name, so a longer name that merely begins the same way does not match.
 */
const RATER = 'Serato\0';

/** The frames of a tag with new values for these fields. */
export function changeId3Fields({ version, frames }: Parameters<Id3Change>[0], fields: FieldTexts): Id3Frame[] {
  let changed = [...frames];
  for (const [field, texts] of fields) changed = changeField(changed, field, texts, version);
  return changed;
}

function changeField(frames: Id3Frame[], field: WritableField, texts: string[], version: Id3Version): Id3Frame[] {
  const replace = (isReplaced: (frame: Id3Frame) => boolean, replacements: Id3Frame[]) =>
    replaceItems(changeUserTexts(frames, field, texts, version), isReplaced, replacements);
  const replaceTexts = (id: string, values: string[]) =>
    replace((frame) => frame.id === id, values.length > 0 ? [textFrame(id, values, version)] : []);
  if (field === 'year') {
    // A tag keeps the year frame that it has. With neither of them, version 4 gets TDRC and the
    // others get TYER.
    const isNew = frames.some(({ id }) => id === 'TDRC') || (version === 4 && !frames.some(({ id }) => id === 'TYER'));
    return replaceTexts(isNew ? 'TDRC' : 'TYER', shortYear(texts));
  }
  if (field === 'trackNumber') {
    const stored = frames.find(({ id }) => id === 'TRCK');
    // The number has at least two digits here: 5 over a stored "3/12" becomes "05/12".
    return replaceTexts('TRCK', withTotal(texts, stored && textsIn(stored)[0], 2));
  }
  if (field === 'comment') {
    // Programs keep values of their own in comments that have a description.
    const comments = frames.filter(({ id }) => id === 'COMM');
    // Frames are compared as objects. This works because changeUserTexts returns the frames that
    // it does not change as the same objects.
    const isPlain = (frame: Id3Frame) => comments.includes(frame) && !commentIn(frame).description;
    // Without one of the user's own, most readers would take one of theirs for it.
    const isCleared = texts.length === 0 && !comments.every(isPlain);
    // A cleared comment leaves an empty frame if comments with a description remain, and none
    // otherwise.
    return replace(
      isPlain,
      (isCleared ? [''] : texts).map((text) => commentFrame({ language: 'eng', description: '', text }, version)),
    );
  }
  if (field === 'rating') {
    const stored = frames.find(isOwnRating);
    return replace(
      isOwnRating,
      texts.map((stars) => ratingFrame(Number(stars), stored)),
    );
  }
  return replaceTexts(FRAMES[field] ?? '', texts);
}

/** Frames that have a name of their own, and the one that iTunes uses for the grouping. */
function changeUserTexts(frames: Id3Frame[], field: WritableField, texts: string[], version: Id3Version): Id3Frame[] {
  const nameOf = (frame: Id3Frame) => (frame.id === 'TXXX' ? (textsIn(frame)[0] ?? '') : '');
  const names = namesIn(
    frames.map((frame) => nameOf(frame).toUpperCase()),
    field,
  );
  return frames.flatMap((frame) => {
    // This frame is only kept up where the tag has it; TIT1 is the one that gets added.
    if (field === 'grouping' && frame.id === 'GRP1') return texts.length > 0 ? textFrame('GRP1', texts, version) : [];
    const name = nameOf(frame);
    if (!names.includes(name.toUpperCase())) return frame;
    return texts.length > 0 ? textFrame('TXXX', [name, ...texts], version) : [];
  });
}

const isOwnRating = ({ id, content }: Id3Frame) => id === 'POPM' && content.toString('latin1').startsWith(RATER);

/** How often the track was played stands behind the rating. */
function ratingFrame(stars: number, stored: Id3Frame | undefined): Id3Frame {
  // Behind the name and its zero byte comes one byte for the rating, and the counter is all the
  // rest. Without a stored frame it starts as four zero bytes.
  const counter = stored?.content.subarray(RATER.length + 1) ?? Buffer.alloc(4);
  return { id: 'POPM', content: Buffer.concat([Buffer.from(RATER), Buffer.of(ID3_STARS[stars - 1] ?? 0), counter]) };
}
