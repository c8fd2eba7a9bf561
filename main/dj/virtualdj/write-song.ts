/*
 * Turns a track into attribute values and then into the XML text of a VirtualDJ song. A track or
 * marker first becomes records of plain, unescaped values, in which undefined marks what is not to
 * be written. The text is made from these records in one place, which drops what is empty and
 * escapes the rest.
 */
import { VirtualDJBpmUtils, VirtualDJColorUtils, VirtualDJTimeUtils } from './converters';
import { type Marker, markersOf, type VirtualDJTrack } from './track';
import { escapeXmlAttribute } from './xml';

/** The attributes of an element as they are written. Those without a value are left out. */
export type Written = Record<string, string | undefined>;

/**
 * Year, play count, bitrate and scan version count as unknown when they are 0, and stars outside 1
 * to 5 are dropped. The track's comment is not among these records, because it is written as the
 * text of an element.
 */
export function writtenElements(track: VirtualDJTrack): Record<'Tags' | 'Infos' | 'Scan', Written> {
  return {
    Tags: {
      Author: track.artist,
      Title: track.title,
      Genre: track.genre,
      Album: track.album,
      Composer: track.composer,
      Remix: track.remix,
      Year: ifSet(track.year),
      Bpm: tempo(track.tagBpm),
      Key: track.tagKey,
      Label: track.label,
      Grouping: track.grouping,
      Stars: track.stars && track.stars >= 1 && track.stars <= 5 ? String(track.stars) : undefined,
    },
    Infos: {
      SongLength: track.songLength?.toFixed(6),
      FirstSeen: seconds(track.firstSeen),
      FirstPlay: seconds(track.firstPlay),
      LastPlay: seconds(track.lastPlay),
      PlayCount: ifSet(track.playCount),
      Color: color(track.color),
      Bitrate: ifSet(track.bitrate),
    },
    Scan: { Bpm: tempo(track.bpm), Key: track.key, Version: ifSet(track.scanVersion) },
  };
}

export function writtenMarker({ type, marker }: Marker, bpm = 0): Written {
  // Indexes count from 0, the numbers in the file from 1. A cue has its number in Num, a loop in
  // Slot, with Num fixed at -1.
  const number = String(marker.index + 1);
  if (type === 'cue') {
    const { name, positionMs } = marker;
    return { Name: name, Pos: position(positionMs), Type: type, Num: number, Color: color(marker.color) };
  }
  const { name, startMs, endMs } = marker;
  // A loop of 4000 ms at 120 BPM has 4000 * 120 / 60000 = 8 beats. Without a tempo this is 0, and
  // no size is written.
  const beats = ((endMs - startMs) * bpm) / 60_000;
  // Where the length is not known, what VirtualDJ knows of it stays.
  const Size = beats > 0 ? beats.toFixed(6) : undefined;
  return { Name: name, Pos: position(startMs), Type: type, Num: '-1', Slot: number, Color: color(marker.color), Size };
}

const ifSet = (value: number | undefined) => (value ? String(value) : undefined);
const tempo = (bpm = 0) => (bpm > 0 ? VirtualDJBpmUtils.displayBpmToScanBpm(bpm).toFixed(6) : undefined);
const seconds = (date: Date | undefined) => date && String(Math.floor(date.getTime() / 1000));
const color = (text: string | undefined) => text && String(VirtualDJColorUtils.hexToDecimal(text));
const position = (milliseconds: number) => VirtualDJTimeUtils.msToSeconds(milliseconds).toFixed(6);

/** A new song. Its lines are indented as VirtualDJ does it. */
export function serializeSong(track: VirtualDJTrack): string {
  const { Tags, Infos, Scan } = writtenElements(track);
  // The lengths of loops are counted with the scanned tempo, not with the one from the tags.
  const children = [
    emptyElement('Tags', Tags),
    emptyElement('Infos', Infos),
    commentElement(track.comment),
    emptyElement('Scan', Scan),
    ...markersOf(track).map((marker) => serializeMarker(marker, track.bpm)),
  ];
  const file = attributeText({ FilePath: track.filePath, FileSize: String(track.fileSize) });
  return ` <Song${file}>${linesOf(children)}\n </Song>`;
}

export function serializeMarker(marker: Marker, bpm?: number): string {
  return emptyElement('Poi', writtenMarker(marker, bpm));
}

export function commentElement(comment: string | undefined): string {
  return comment ? `<Comment>${escapeXmlAttribute(comment)}</Comment>` : '';
}

/** Nothing when it has no attributes. */
export function emptyElement(name: string, attributes: Written): string {
  const text = attributeText(attributes);
  return text && `<${name}${text} />`;
}

function attributeText(attributes: Written): string {
  // Drops empty texts as well as undefined, but keeps "0", so that a file size of 0 is still
  // written.
  const written = Object.entries(attributes).filter(([, value]) => value);
  return written.map(([name, value]) => ` ${name}="${escapeXmlAttribute(value as string)}"`).join('');
}

/**
 * Each element brings its own line break, so an empty one leaves no blank line.
 */
export const linesOf = (elements: string[]) => elements.map((element) => element && `\n  ${element}`).join('');
