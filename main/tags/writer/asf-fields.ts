/*
 * Gives a list of ASF items new values, field by field, and returns it as a new list. Several
 * names go into one joined text under the main name and under the other names that the file
 * already uses. Entries of their own under ASF_NAMES keep the names apart where the joined text is
 * not enough.
 */
import { type AsfItem, asfText, textOf } from '../../files/formats/asf-items';
import { ASF_NAMES, joinNames, namesApart } from '../../files/formats/joined-names';
import { replaceItems } from '../../files/formats/replace-items';
import { type FieldTexts, namesIn, type WritableField, withTotal } from './field-texts';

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
    const others = changed.filter((item) => namesIn([item.name.toUpperCase()], field).length > 0);
    // The main name is written even if the file lacked it; the others keep the spelling that they
    // have in the file.
    for (const own of [name, ...others.map((item) => item.name)]) {
      const isOwn = (item: AsfItem) => item.name.toUpperCase() === own.toUpperCase();
      changed = replaceItems(changed, isOwn, values.length > 0 ? [asfText(own, joinNames(values))] : []);
    }
    const apart = namesApart(field, texts).map((text) => asfText(ASF_NAMES + field, text));
    // This runs with an empty list too, so that entries from an earlier value do not outlive it.
    changed = replaceItems(changed, (item) => item.name === ASF_NAMES + field, apart);
  }
  return changed;
}
