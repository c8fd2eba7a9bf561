/*
 * Turns a list of APE items and the new texts of the fields into a new list, and leaves the list
 * it was given alone. The fields go one after the other, each on the result of the one before. A
 * field without a name here, such as the rating, changes nothing.
 */
import { type ApeItem, apeItem } from '../../files/formats/ape-tag';
import { replaceItems } from '../../files/formats/replace-items';
import { type FieldTexts, namesIn, type WritableField, withTotal } from './field-texts';

const NAMES: Partial<Record<WritableField, string>> = {
  title: 'Title',
  artist: 'Artist',
  album: 'Album',
  year: 'Year',
  genre: 'Genre',
  bpm: 'BPM',
  key: 'InitialKey',
  label: 'Label',
  grouping: 'Grouping',
  comment: 'Comment',
  composer: 'Composer',
  remixer: 'MixArtist',
  trackNumber: 'Track',
};

/** The items of an APE tag with new values for these fields. Beside another tag, it only keeps up what it has. */
export function changeApeFields(items: readonly ApeItem[], fields: FieldTexts, isOnlyTag: boolean): ApeItem[] {
  let changed = [...items];
  for (const [field, texts] of fields) {
    const own = NAMES[field];
    if (!own) continue;
    const stored = changed.find(({ key }) => key === own.toUpperCase());
    // The value stands behind 8 bytes for size and flags, the key and a zero byte: at byte 14 for
    // "Track".
    const total = stored?.bytes.toString('utf8', 8 + own.length + 1);
    const values = field === 'trackNumber' ? withTotal(texts, total) : texts;
    const keys = changed.map(({ key }) => key);
    // "BPM" is its own other name, so without this filter it would come in even beside another
    // tag.
    const others = namesIn(keys, field).filter((key) => key !== own.toUpperCase());
    for (const name of [...(stored || isOnlyTag ? [own] : []), ...others]) {
      const replacements = values.length > 0 ? [apeItem(name, values)] : [];
      changed = replaceItems(changed, ({ key }) => key === name.toUpperCase(), replacements);
    }
  }
  return changed;
}
