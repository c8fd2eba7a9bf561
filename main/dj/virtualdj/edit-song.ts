import { readPois, readSong } from './read-song';
import { markersOf, type VirtualDJTrack } from './track';
import {
  commentElement,
  emptyElement,
  linesOf,
  serializeMarker,
  type Written,
  writtenElements,
  writtenMarker,
} from './write-song';
import { applyEdits, attributeEdit, isWhole, parseXml, removal, type TextEdit, type XmlElement } from './xml';

/** Answers the track as it is to be. */
export type TrackEdit = (track: VirtualDJTrack) => VirtualDJTrack;

/**
 * Changes in the text of a song what the edit changes in its track, and nothing else: most of what VirtualDJ stores
 * is known to nobody but VirtualDJ. The file path names the track to the edit; the stored one stays. Nothing when the
 * song is damaged.
 */
export function editSong(text: string, filePath: string, edit: TrackEdit): string | undefined {
  const [song] = parseXml(text);
  const stored = song && isWhole(song) ? readSong(song, text) : undefined;
  if (!song || !stored) return undefined;
  const before = { ...stored, filePath };
  const after = edit(before);
  const childOf = (name: string) => song.children.find((child) => child.name === name);
  const edits = attributeEdits(song, { FileSize: String(before.fileSize) }, { FileSize: String(after.fileSize) });
  const added: string[] = [];

  const [old, wanted] = [writtenElements(before), writtenElements(after)];
  for (const name of ['Tags', 'Infos', 'Scan'] as const) {
    const element = childOf(name);
    if (element) edits.push(...attributeEdits(element, old[name], wanted[name]));
    else added.push(emptyElement(name, wanted[name]));
  }

  if (commentElement(after.comment) !== commentElement(before.comment)) {
    const [tags, comment] = [childOf('Tags'), childOf('Comment')];
    if (tags) edits.push(attributeEdit(tags, 'Comment', undefined));
    const element = commentElement(after.comment);
    if (!comment) added.push(element);
    else edits.push(element ? { start: comment.start, end: comment.end, text: element } : removal(text, comment));
  }

  const left = markersOf(after);
  for (const { element, ...poi } of readPois(song, before.bpm)) {
    const place = left.findIndex(({ type, marker }) => type === poi.type && marker.index === poi.marker.index);
    const [marker] = place < 0 ? [] : left.splice(place, 1);
    if (!marker) edits.push(removal(text, element));
    else edits.push(...attributeEdits(element, writtenMarker(poi, before.bpm), writtenMarker(marker, after.bpm)));
  }
  added.push(...left.map((marker) => serializeMarker(marker, after.bpm)));
  return applyEdits(text, [...edits, ...insertion(text, song, linesOf(added))]);
}

function attributeEdits(element: XmlElement, before: Written, after: Written): TextEdit[] {
  return Object.keys(after).flatMap((name) => {
    const value = after[name] || undefined;
    return value === (before[name] || undefined) ? [] : [attributeEdit(element, name, value)];
  });
}

/** Behind everything that stands in the song. */
function insertion(text: string, song: XmlElement, lines: string): TextEdit[] {
  if (!lines) return [];
  if (song.contentEnd < song.end) {
    const start = text.slice(0, song.contentEnd).trimEnd().length;
    return [{ start, end: start, text: lines }];
  }
  const start = text.slice(0, song.end).replace(/\s*\/>$/, '').length;
  return [{ start, end: song.end, text: `>${lines}\n </Song>` }];
}
