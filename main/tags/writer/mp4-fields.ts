/*
 * Puts new values into the items of an MP4 file, in the form that iTunes uses or in that of
 * QuickTime films. Both functions go through the fields one by one and return a new list. Only the
 * iTunes form also keeps names apart and follows other names for a field.
 */
import { joinNames, MP4_NAMES, namesApart } from '../../files/formats/joined-names';
import { quickTimeText } from '../../files/formats/mp4';
import { integerItem, itemValue, type Mp4Item, plainItem, textItem } from '../../files/formats/mp4-items';
import { replaceItems } from '../../files/formats/replace-items';
import { type FieldTexts, namesIn, percent, type WritableField } from './field-texts';

const ITUNES = '----:com.apple.iTunes:';
const NAMES: Record<WritableField, string> = {
  title: '\xa9nam',
  artist: '\xa9ART',
  album: '\xa9alb',
  year: '\xa9day',
  genre: '\xa9gen',
  bpm: 'tmpo',
  key: `${ITUNES}initialkey`,
  label: `${ITUNES}publisher`,
  grouping: '\xa9grp',
  comment: '\xa9cmt',
  composer: '\xa9wrt',
  remixer: `${ITUNES}REMIXEDBY`,
  trackNumber: 'trkn',
  rating: 'rate',
};
/** A genre by its number in a fixed list. */
const NUMBERED_GENRE = 'gnre';
/**
 * This is the most that 16 bits hold. Larger tempos get this far, as field texts allow whole
 * numbers below 2 ** 32.
 */
const HIGHEST_TEMPO = 65_535;

/** QuickTime films have a place for these. */
export const QUICKTIME_FIELDS: WritableField[] = ['title', 'artist', 'album', 'year', 'genre', 'comment', 'composer'];

/** The items of an MP4 file with new values for these fields. */
export function changeMp4Fields(items: readonly Mp4Item[], fields: FieldTexts): Mp4Item[] {
  let changed = [...items];
  for (const [field, texts] of fields) {
    const own = NAMES[field];
    // A genre given by number goes as well when the genre changes, or it would contradict the new
    // text.
    const isOwn = ({ id }: Mp4Item) => id === own || (field === 'genre' && id === NUMBERED_GENRE);
    // This has to be found before the item is replaced, since the total of tracks is taken from
    // it.
    const stored = changed.find(isOwn);
    changed = replaceItems(changed, isOwn, texts.length > 0 ? [itemFor(field, texts, stored)] : []);
    const apart = namesApart(field, texts);
    const isApart = ({ id }: Mp4Item) => id === MP4_NAMES + field;
    changed = replaceItems(changed, isApart, apart.length > 0 ? [textItem(MP4_NAMES + field, apart)] : []);
    for (const id of otherNames(changed, field)) {
      changed = replaceItems(changed, (item) => item.id === id, texts.length > 0 ? [textItem(id, texts)] : []);
    }
  }
  return changed;
}

function otherNames(items: Mp4Item[], field: WritableField): string[] {
  // Items without the prefix get an empty name, which matches none of the other names.
  const nameOf = (id: string) => (id.startsWith(ITUNES) ? id.slice(ITUNES.length).toUpperCase() : '');
  const names = namesIn(
    items.map(({ id }) => nameOf(id)),
    field,
  );
  // The main id is left out because "initialkey" in capitals is also among the other names, and
  // its item has just been written.
  return items.map(({ id }) => id).filter((id) => id !== NAMES[field] && names.includes(nameOf(id)));
}

function itemFor(field: WritableField, texts: string[], stored: Mp4Item | undefined): Mp4Item {
  const id = NAMES[field];
  if (field === 'bpm') return integerItem(id, Math.min(Number(texts[0]), HIGHEST_TEMPO));
  // Four stars become "80".
  if (field === 'rating') return textItem(id, percent(texts));
  if (field !== 'trackNumber') return textItem(id, [joinNames(texts)]);
  // Behind the number stands that of all tracks.
  const value = Buffer.alloc(8);
  // A shorter stored value leaves zeros behind it, and a longer one is cut at 8 bytes.
  (stored && itemValue(stored))?.copy(value);
  // Bytes 2 and 3 hold the number, so the total behind them stays. writeUInt16BE throws above
  // 65,535, hence the mask.
  value.writeUInt16BE(Number(texts[0]) & 0xffff, 2);
  return plainItem(id, value);
}

/**
 * Several names become one joined text here, with no second item to tell them apart.
 */
export function changeQuickTimeFields(items: readonly Mp4Item[], fields: FieldTexts): Mp4Item[] {
  let changed = [...items];
  for (const [field, texts] of fields) {
    const id = NAMES[field];
    const replacements = texts.length > 0 ? [quickTimeText(id, joinNames(texts))] : [];
    changed = replaceItems(changed, (item) => item.id === id, replacements);
  }
  return changed;
}
