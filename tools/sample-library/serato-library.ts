/*
 * Writes a Serato folder into the given home: the track database, one file per crate, one log per
 * session and an index of the sessions. Every file is a list of tagged entries that opens with its
 * version, built in memory and written in one go. A session's id ties its parts together: it names
 * the log and stands in each play and in the index.
 */
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { adatEntry } from '../../main/dj/serato/adat';
import { createTrackEntry } from '../../main/dj/serato/database-entries';
import { SeratoPaths } from '../../main/dj/serato/serato-paths';
import { containerEntry, type SeratoTlvEntry, serializeEntries, textEntry } from '../../main/dj/serato/tlv';
import { systemPlaces } from '../../main/dj/system-places';
import type { SampleTrack } from './collection';
import type { DjCollection } from './make-sample';
import type { SamplePlay, SampleSession } from './sessions';

/**
 * The levels of a nested crate are joined into one file name: House and Deep give
 * House%%Deep.crate.
 */
export const crateFile = (home: string, names: string[]) =>
  join(home, '_Serato_', 'Subcrates', `${names.join('%%')}.crate`);
/**
 * The play history rows in the database use this too, so that they name the same files that are
 * written here.
 */
export const sessionFile = (home: string, id: number) => join(home, '_Serato_', 'History', 'Sessions', `${id}.session`);

/** As Serato stores it, with nothing behind it. */
const textOf = (tag: string, text: string) => textEntry(tag, text, '');

/** The folder "_Serato_" of a user: all tracks, the crates, and a log of each session. */
export function writeSeratoLibrary(home: string, { tracks, crates, sessions }: DjCollection): void {
  mkdirSync(join(home, '_Serato_', 'Subcrates'), { recursive: true });
  mkdirSync(join(home, '_Serato_', 'History', 'Sessions'), { recursive: true });
  // The home given here must come after the spread, to replace the one of the user who runs the
  // tool.
  const paths = new SeratoPaths(home, { ...systemPlaces(), home });
  writeEntries(join(home, '_Serato_', 'database V2'), [
    textOf('vrsn', '2.0/Serato Scratch LIVE Database'),
    ...tracks.map((track) => trackEntry(track, paths.toDatabasePath(track.filePath))),
  ]);
  for (const crate of crates) {
    writeEntries(crateFile(home, crate.names), [
      textOf('vrsn', '1.0/Serato ScratchLive Crate'),
      ...COLUMNS.map(([name, width]) => containerEntry('ovct', [textOf('tvcn', name), numberEntry('tvcw', width)])),
      ...crate.tracks.map(({ filePath }) => containerEntry('otrk', [textOf('ptrk', paths.toSeratoPath(filePath))])),
    ]);
  }
  writeHistory(home, sessions);
}

/**
 * Standing below its use is fine, as writeSeratoLibrary runs only once the module has loaded.
 */
const COLUMNS: [name: string, width: number][] = [
  ['song', 420],
  ['artist', 260],
  ['bpm', 60],
  ['key', 50],
  ['comment', 180],
];

/** With fields that this application does not know, as Serato's entries have them. */
function trackEntry({ tags, filePath, addedAt }: SampleTrack, storedPath: string): SeratoTlvEntry {
  return containerEntry('otrk', [
    ...createTrackEntry({ filePath, tags, createdAt: addedAt }, storedPath).map((text) => textOf(...text)),
    textOf('tbit', '320.0kbps'),
    numberEntry('uadd', addedAt.getTime() / 1000),
    { tag: 'bmis', data: Buffer.of(0) },
  ]);
}

function writeHistory(home: string, sessions: SampleSession[]): void {
  // Plays are numbered from 1 within each session, so the numbers are unique only together with
  // the session's id.
  for (const { id, plays } of sessions) {
    writeEntries(sessionFile(home, id), [
      textOf('vrsn', '1.0/Serato Scratch LIVE Review'),
      ...plays.map((play, number) => containerEntry('oent', [playEntry(play, id, number + 1)])),
    ]);
  }
  writeEntries(join(home, '_Serato_', 'History', 'history.database'), [
    textOf('vrsn', '1.0/Serato Scratch LIVE History'),
    ...sessions.map((session) => containerEntry('oses', [sessionEntry(session)])),
  ]);
}

function playEntry({ track, playedAt, endedAt, seconds, deck }: SamplePlay, session: number, number: number) {
  // Missing artists or genres become empty text and a missing tempo 0; a tempo of 127.6 is stored
  // as 128.
  const { title, artist = [], genre = [], bpm = 0 } = track.tags;
  return adatEntry({
    1: number,
    2: track.filePath,
    6: title,
    7: artist.join(', '),
    9: genre.join(', '),
    15: Math.round(bpm),
    28: playedAt,
    29: endedAt,
    31: deck,
    45: seconds,
    52: session,
    53: endedAt,
  });
}

function sessionEntry({ id, startedAt, endedAt, hardware }: SampleSession) {
  // The date is day/month/year in UTC, so the time zone of the machine does not change the file.
  // The padded id makes the last group of the identifier: session 7 ends in 000000000007.
  return adatEntry({
    1: id,
    41: startedAt.toLocaleDateString('en-GB', { timeZone: 'UTC' }),
    43: startedAt,
    44: endedAt,
    45: (endedAt.getTime() - startedAt.getTime()) / 1000,
    62: `00000000-0000-4000-8000-${String(id).padStart(12, '0')}`,
    63: hardware,
  });
}

function numberEntry(tag: string, value: number): SeratoTlvEntry {
  const data = Buffer.alloc(4);
  // Four bytes, the highest first. A fraction is cut off, which turns the time in uadd into whole
  // seconds; a negative value or one above 4,294,967,295 throws.
  data.writeUInt32BE(Math.floor(value));
  return { tag, data };
}

function writeEntries(path: string, entries: SeratoTlvEntry[]): void {
  writeFileSync(path, Buffer.concat(serializeEntries(entries)));
}
