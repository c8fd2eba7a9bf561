/*
 * Writes a DJ collection as the files of a VirtualDJ folder: an XML database, one XML file for
 * each crate, and one M3U list for each day with sessions. Plays are first gathered by track, so
 * that each song element can carry its play count and its first and last play. Small helpers turn
 * dates, positions and colours into attribute values, and a value that is undefined leaves its
 * attribute out.
 */
import { mkdirSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { systemPlaces } from '../../main/dj/system-places';
import { masterFolders } from '../../main/dj/virtualdj/database-locations';
import type { SampleTrack } from './collection';
import type { DjCollection } from './make-sample';
import type { SamplePlay } from './sessions';

const OPAQUE = 0xff000000;

/**
 * Takes the first master folder that lies within the given home, after putting that home in place
 * of the system's own. If none lies there, the home itself is used.
 */
export function virtualDjFolder(home: string): string {
  return masterFolders({ ...systemPlaces(), home }).find((path) => path.startsWith(home)) ?? home;
}

/** VirtualDJ's folder of a user: all tracks, the playlists, and a list of each day's plays. */
export function writeVirtualDjLibrary(home: string, { tracks, crates, sessions }: DjCollection): void {
  const folder = virtualDjFolder(home);
  // The map compares tracks by identity, so sessions must refer to the very objects in `tracks`,
  // or a song appears unplayed. Sessions also have to come in order of time, because the first and
  // last entry of a group become FirstPlay and LastPlay.
  const plays = groupBy(
    sessions.flatMap((session) => session.plays),
    ({ track }) => track,
  );
  write(join(folder, 'database.xml'), [
    '<?xml version="1.0" encoding="UTF-8"?>',
    '<VirtualDJ_Database Version="2024">',
    ...tracks.map((track) => song(track, plays.get(track) ?? [])),
    '</VirtualDJ_Database>',
  ]);
  // The names of a crate form a path: `['Club', 'Late']` becomes `MyLists/Club/Late.vdjfolder`.
  for (const { names, tracks } of crates) {
    write(`${join(folder, 'MyLists', ...names)}.vdjfolder`, [
      '<?xml version="1.0" encoding="UTF-8"?>',
      '<VirtualFolder noDuplicates="yes">',
      ...tracks.map(playlistSong),
      '</VirtualFolder>',
    ]);
  }
  // The day is the UTC date on which a session started. Plays after midnight stay in the list of
  // that day.
  for (const [day, played] of groupBy(sessions, ({ startedAt }) => startedAt.toISOString().slice(0, 10))) {
    const lines = played.flatMap((session) => session.plays.flatMap(playLines));
    write(join(folder, 'History', day.slice(0, 4), `${day}.m3u`), lines);
  }
}

function song({ tags, filePath, addedAt, preparation }: SampleTrack, plays: SamplePlay[]): string {
  const { title, artist, genre, album, year, key, label, comment, rating, duration = 0, bpm } = tags;
  // The tags and the scan hold the tempo as seconds per beat: 120 BPM becomes 0.500000. The beat
  // grid below takes the BPM itself.
  const secondsPerBeat = bpm && (60 / bpm).toFixed(6);
  const { color, firstBeat = 0, cuePoints = [], loops = [] } = preparation ?? {};
  // Gives the length of a loop in beats: 2000 ms at 120 BPM are 4.000. A track without a tempo is
  // counted at 120.
  const beats = (milliseconds: number) => ((milliseconds * (bpm ?? 120)) / 60_000).toFixed(3);
  return [
    ` <Song${attributes({ FilePath: filePath, FileSize: tags.fileSize, Flag: 0 })}>`,
    element('Tags', {
      ...{ Author: artist?.join(', '), Title: title, Genre: genre?.join(', '), Album: album, Label: label },
      ...{ Year: year, Bpm: secondsPerBeat, Key: key, Stars: rating, Flag: 1 },
    }),
    element('Infos', {
      ...{ SongLength: duration.toFixed(6), FirstSeen: seconds(addedAt), Bitrate: tags.bitrate, Cover: 1 },
      ...{ FirstPlay: seconds(plays[0]?.playedAt), LastPlay: seconds(plays.at(-1)?.playedAt) },
      ...{ PlayCount: plays.length || undefined, Color: colorNumber(color) },
    }),
    comment && `  <Comment>${escapeText(comment)}</Comment>`,
    element('Scan', { Version: 801, Bpm: secondsPerBeat, Volume: '0.937500', Key: key, Flag: 32_768 }),
    element('Poi', { Pos: position(firstBeat * 1000), Type: 'beatgrid', Bpm: bpm }),
    element('Poi', { Pos: '0.150000', Type: 'automix', Point: 'realStart' }),
    ...cuePoints.map(({ index, name, positionMs, ...cue }) =>
      element('Poi', {
        ...{ Name: name, Pos: position(positionMs), Num: index + 1, Color: colorNumber(cue.color), Type: 'cue' },
      }),
    ),
    ...loops.map(({ index, name, startMs, endMs }) =>
      element('Poi', {
        ...{ Name: name, Pos: position(startMs), Num: -1, Type: 'loop', Size: beats(endMs - startMs), Slot: index + 1 },
      }),
    ),
    ' </Song>',
  ]
    .filter(Boolean)
    .join('\r\n');
}

/**
 * Handed straight to `map`, so `index` is the position in the crate, counted from 0.
 */
function playlistSong({ tags, filePath }: SampleTrack, index: number): string {
  const { title, artist, key, bpm, fileSize, duration } = tags;
  const facts = { path: filePath, size: fileSize, songlength: duration, bpm, key, artist: artist?.join(', '), title };
  return ` <song${attributes({ ...facts, idx: index })} />`;
}

/**
 * A play takes two lines, its facts and then the path they belong to. The time is cut from the ISO
 * string, so it is hours and minutes in UTC.
 */
function playLines({ track, playedAt }: SamplePlay): string[] {
  const { title, artist = [], fileSize, duration } = track.tags;
  const facts = {
    time: playedAt.toISOString().slice(11, 16),
    lastplaytime: seconds(playedAt),
    filesize: fileSize,
    artist: artist.join(', '),
    title,
    songlength: duration,
  };
  const header = Object.entries(facts).map(([name, value]) => `<${name}>${value}</${name}>`);
  return [`#EXTVDJ:${header.join('')}`, track.filePath];
}

function element(name: string, values: Attributes): string {
  return `  <${name}${attributes(values)} />`;
}

type Attributes = Record<string, string | number | undefined>;

function attributes(values: Attributes): string {
  // Only undefined is left out. A zero is still written, as `Flag` needs for a song.
  const given = Object.entries(values).filter(([, value]) => value !== undefined);
  return given.map(([name, value]) => ` ${name}="${escapeText(String(value))}"`).join('');
}

/** An apostrophe stands for itself. */
function escapeText(text: string): string {
  // The ampersand must come first. Replaced later, it would escape the entities that the other
  // steps have just put in.
  return text.replaceAll('&', '&amp;').replaceAll('"', '&quot;').replaceAll('<', '&lt;').replaceAll('>', '&gt;');
}

const seconds = (date: Date | undefined) => date && Math.floor(date.getTime() / 1000);
/** At the very beginning, there is none. */
const position = (milliseconds: number) => (milliseconds > 0 ? (milliseconds / 1000).toFixed(6) : undefined);
/**
 * Puts a full alpha byte before the RGB value: `#ff0000` becomes 0xffff0000, or 4294901760. It
 * adds because a bitwise "or" would give a negative number in JavaScript.
 */
const colorNumber = (color: string | undefined) => color && OPAQUE + Number.parseInt(color.slice(1), 16);

function write(path: string, lines: string[]): void {
  mkdirSync(dirname(path), { recursive: true });
  writeFileSync(path, `${lines.join('\r\n')}\r\n`);
}

/**
 * Groups keep the order in which their keys first appear, and items keep their order within a
 * group.
 */
function groupBy<Item, Key>(items: Item[], keyOf: (item: Item) => Key): Map<Key, Item[]> {
  const groups = new Map<Key, Item[]>();
  for (const item of items) {
    const group = groups.get(keyOf(item));
    if (group) group.push(item);
    else groups.set(keyOf(item), [item]);
  }
  return groups;
}
