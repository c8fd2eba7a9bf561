import { type AsfItem, asfText, textOf } from '../../files/asf-items';
import { replaceItems } from '../../files/replace-items';
import { type FieldTexts, joined, namesIn, type WritableField, withTotal } from './field-texts';

const NAMES: Record<Exclude<WritableField, 'rating'>, string> = {
  title: 'Title',
  artist: 'Author',
  album: 'WM/AlbumTitle',
  year: 'WM/Year',
  genre: 'WM/Genre',
  bpm: 'WM/BeatsPerMinute',
  key: 'WM/InitialKey',
  label: 'WM/Publisher',
  grouping: 'WM/ContentGroupDescription',
  comment: 'Description',
  composer: 'WM/Composer',
  remixer: 'WM/ModifiedBy',
  trackNumber: 'WM/TrackNumber',
};

/** The items of a WMA file with new values for these fields. */
export function changeAsfFields(items: readonly AsfItem[], fields: FieldTexts): AsfItem[] {
  let changed = [...items];
  for (const [field, texts] of fields) {
    if (field === 'rating') continue;
    const name = NAMES[field];
    const stored = changed.find((item) => item.name === name && item.place === 'list');
    const values = field === 'trackNumber' ? withTotal(texts, stored && textOf(stored)) : texts;
    const replacements = values.length > 0 ? [asfText(name, joined(values))] : [];
    // Under other names, programs leave copies of what they write here.
    const names = changed.map((item) => item.name.toUpperCase());
    const all = [name.toUpperCase(), ...namesIn(names, field)];
    changed = replaceItems(changed, (item) => all.includes(item.name.toUpperCase()), replacements);
  }
  return changed;
}
