/*
 * Turns one parsed `Song` element into a track, with its cue points and loops. Plain values come
 * from the attributes of the element and of its children, while the comment is cut from the text
 * that the element was parsed from. The tempo of the scan is read before the markers, because the
 * length of a loop is given in beats. Each marker is kept with its element until the track is put
 * together, which takes only the markers, split by type and sorted.
 */
import { Attributes, textOfItsOwn } from './attributes';
import { VirtualDJTimeUtils } from './converters';
import type { Marker, VirtualDJTrack } from './track';
import { decodeXml, type XmlElement } from './xml';

const DEFAULT_MARKER_COLOR = '#CC8800';
const LONGEST_LOOP_BEATS = 1000;

/** A marker with the element that it stands in. */
export type Poi = Marker & { element: XmlElement };

/** What a `Song` element says about a track. None when it names no file. */
export function readSong(song: XmlElement, text: string): VirtualDJTrack | undefined {
  const file = new Attributes(song);
  const filePath = file.text('FilePath');
  if (!filePath) return undefined;
  const childOf = (name: string) => new Attributes(song.children.find((child) => child.name === name));
  // The names must stand in the same order on both sides, and the cast hides a mismatch. A child
  // that is not there still gets its `Attributes`, so the song is read without it.
  const [tags, infos, scan] = ['Tags', 'Infos', 'Scan'].map(childOf) as [Attributes, Attributes, Attributes];
  const bpm = scan.bpm();
  // At 120 BPM, for example, a loop of 8 beats lasts 4 seconds; without the tempo its end could
  // not be told.
  const pois = readPois(song, bpm);
  return {
    filePath,
    fileSize: file.integer('FileSize') ?? 0,
    artist: tags.text('Author'),
    title: tags.text('Title'),
    genre: tags.text('Genre'),
    album: tags.text('Album'),
    composer: tags.text('Composer'),
    remix: tags.text('Remix'),
    label: tags.text('Label'),
    grouping: tags.text('Grouping'),
    comment: commentOf(song, text) ?? tags.text('Comment'),
    year: tags.integer('Year', 1901, 2099),
    // A plain tempo stands there too, in files that other programs wrote.
    tagBpm: tags.bpm() ?? tags.number('Bpm', 10),
    tagKey: tags.text('Key'),
    stars: tags.integer('Stars', 1, 5),
    songLength: infos.number('SongLength'),
    firstSeen: infos.date('FirstSeen'),
    firstPlay: infos.date('FirstPlay'),
    lastPlay: infos.date('LastPlay'),
    playCount: infos.integer('PlayCount'),
    color: infos.color(),
    bitrate: infos.integer('Bitrate'),
    bpm,
    key: scan.text('Key'),
    scanVersion: scan.integer('Version'),
    cuePoints: bySlot(pois.flatMap((poi) => (poi.type === 'cue' ? [poi.marker] : []))),
    loops: bySlot(pois.flatMap((poi) => (poi.type === 'loop' ? [poi.marker] : []))),
  };
}

/**
 * `text` must be the very text that `song` was parsed from, since the element holds only positions
 * in it. Without a `Comment` element the result is undefined, and the caller turns to the
 * attribute in `Tags`.
 */
function commentOf(song: XmlElement, text: string): string | undefined {
  const comment = song.children.find(({ name }) => name === 'Comment');
  return comment && textOfItsOwn(decodeXml(text.slice(comment.contentStart, comment.contentEnd)));
}

/** The cue points and loops of a song. Elements of other kinds are VirtualDJ's own. */
export function readPois(song: XmlElement, bpm: number | undefined): Poi[] {
  return song.children.flatMap((element): Poi[] => {
    if (element.name !== 'Poi') return [];
    const attributes = new Attributes(element);
    const type = attributes.text('Type');
    // VirtualDJ leaves out the position of what stands at the very start.
    const seconds = attributes.text('Pos') ? attributes.number('Pos') : 0;
    // A position that is there but cannot be read as a number drops the marker, so that it does
    // not land at the start of the song.
    if (seconds === undefined || (type !== 'cue' && type !== 'loop')) return [];
    const startMs = VirtualDJTimeUtils.secondsToMs(seconds);
    const color = attributes.color() ?? DEFAULT_MARKER_COLOR;
    const name = attributes.text('Name');
    if (type === 'cue') {
      return [{ element, type, marker: { index: attributes.slot('Num'), positionMs: startMs, color, name } }];
    }
    // All saved loops have the number -1.
    const index = attributes.slot(attributes.text('Slot') ? 'Slot' : 'Num');
    // A size that is missing does not drop the loop: it goes on with 0 beats, as a missing tempo
    // goes on as 0.
    const beats = attributes.number('Size', 0, LONGEST_LOOP_BEATS) ?? 0;
    const endMs = VirtualDJTimeUtils.calculateLoopEndMs(startMs, beats, bpm ?? 0);
    return [{ element, type, marker: { index, startMs, endMs, color, name, isLocked: false, isActive: true } }];
  });
}

function bySlot<Marker extends { index: number }>(markers: Marker[]): Marker[] {
  // Sorts in place, which is fine for the new arrays that `readSong` passes. Markers with the same
  // index keep the order of their elements.
  return markers.sort((a, b) => a.index - b.index);
}
