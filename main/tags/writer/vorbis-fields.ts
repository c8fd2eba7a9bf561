/*
 * Puts new field texts into a copy of a list of Vorbis entries. The fields are taken one after
 * another, each working on the result of the one before. The texts of a field are first brought
 * into the form to be stored, then they replace the entries of each name that the field goes by in
 * this list.
 */
import { replaceItems } from '../../files/formats/replace-items';
import { type VorbisEntry, vorbisEntry, vorbisText } from '../../files/formats/vorbis-comment';
import { type FieldTexts, namesIn, percent, shortYear, type WritableField, withTotal } from './field-texts';

const NAMES: Record<WritableField, string> = {
  title: 'TITLE',
  artist: 'ARTIST',
  album: 'ALBUM',
  year: 'DATE',
  genre: 'GENRE',
  bpm: 'BPM',
  key: 'INITIALKEY',
  label: 'ORGANIZATION',
  grouping: 'GROUPING',
  comment: 'COMMENT',
  composer: 'COMPOSER',
  remixer: 'REMIXEDBY',
  trackNumber: 'TRACKNUMBER',
  rating: 'RATING',
};

/** The entries of a FLAC or Ogg file with new values for these fields. */
export function changeVorbisFields(entries: readonly VorbisEntry[], fields: FieldTexts): VorbisEntry[] {
  let changed = [...entries];
  for (const [field, texts] of fields) {
    // Must come before the replacement below: a track number is completed from the entry that is
    // still stored.
    const values = valuesFor(field, texts, changed);
    const names = changed.map(({ name }) => name);
    // Some programs know no other place for a comment.
    if (field === 'comment' && !names.includes(NAMES.comment))
      changed = changed.filter(({ name }) => name !== 'DESCRIPTION');
    // The Set keeps the main name from being replaced twice when namesIn yields it too.
    for (const name of new Set([NAMES[field], ...namesIn(names, field)])) {
      const replacements = values.map((value) => vorbisEntry(name, value));
      changed = replaceItems(changed, (entry) => entry.name === name, replacements);
    }
  }
  return changed;
}

function valuesFor(field: WritableField, texts: string[], entries: VorbisEntry[]): string[] {
  if (field === 'year') return shortYear(texts);
  if (field === 'rating') return percent(texts);
  if (field !== 'trackNumber') return texts;
  const stored = entries.find(({ name }) => name === NAMES.trackNumber);
  return withTotal(texts, stored && vorbisText(stored));
}
