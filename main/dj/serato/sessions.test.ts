/*
 * Runs `SeratoSessionReader` on logs that are built byte by byte in a temporary library folder.
 * The helpers wrap fields in an `adat`, put that into an entry and write the entries to a file.
 * One test follows single plays into history entries, the other checks the kind of a session and
 * the time its plays fall back on.
 */
import { mkdirSync, mkdtempSync, rmSync, utimesSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { bytes, tlv, u32, utf16 } from '../../../tests/tag-bytes';
import { SeratoSessionReader } from './session-reader';

let volume: string;
let history: string;
beforeEach(() => {
  volume = mkdtempSync(join(tmpdir(), 'harbenlow-sessions-'));
  history = join(volume, '_Serato_', 'History');
  mkdirSync(join(history, 'Sessions'), { recursive: true });
});
afterEach(() => rmSync(volume, { recursive: true }));

/** A field with a text, or with a number of 8 bytes, as Serato gives times, or of 4. */
const field = (key: number, value: string | Buffer) => {
  const data = typeof value === 'string' ? bytes(utf16(value), 0, 0) : value;
  // Key, length and data follow each other; the length of a text includes its two closing zero
  // bytes.
  return bytes(u32(key), u32(data.length), data);
};
const wide = (value: number) => bytes(u32(0), u32(value));
const play = (...fields: Buffer[]) => tlv('oent', tlv('adat', ...fields));
const session = (...fields: Buffer[]) => tlv('oses', tlv('adat', ...fields));
const log = (name: string, ...entries: Buffer[]) => {
  const file = join(history, name);
  writeFileSync(file, bytes(tlv('vrsn', utf16('1.0/Serato Scratch LIVE Review')), ...entries));
  return file;
};

/**
 * In seconds. `Date.UTC` counts months from 0, so 4 is May: 13 May 2022, 21:00 UTC.
 */
const EVENING = Date.UTC(2022, 4, 13, 21) / 1000;
const at = (seconds: number) => new Date((EVENING + seconds) * 1000);
/** Five songs of three minutes, one after the other. */
const gig = Array.from({ length: 5 }, (_, song) =>
  play(field(2, `/Music/${song}.mp3`), field(28, wide(EVENING + song * 180)), field(45, wide(180)), field(31, u32(1))),
);

it('reads plays with their times, decks and tempos', async () => {
  // The first play has no path and yields no entry, but its time becomes the start of the session,
  // which "b" and "cut" then borrow. The length of "a" is capped from 90,000 to 86,400 seconds.
  // For "b", 100,000 seconds, tempo 39 and deck 5 are all out of range and become null. "cut"
  // announces a time of 8 bytes but holds one. "old" takes `utme` over `uadd`.
  const file = log(
    'Sessions/12.session',
    play(field(2, ''), field(28, wide(EVENING))),
    play(field(2, '/Music/a.mp3'), field(28, wide(EVENING + 60)), field(45, wide(90_000)), field(15, u32(128))),
    play(field(2, '/Music/b.mp3'), field(45, wide(100_000)), field(15, bytes(0, 39)), field(31, bytes(5))),
    tlv('oent', tlv('adat', field(2, '/Music/cut.mp3'), u32(28), u32(8), 0)),
    tlv('otrk', tlv('ptrk', utf16('/Music/old.mp3')), tlv('uadd', u32(100)), tlv('utme', u32(EVENING + 5))),
  );
  // Known hardware rules out "prep" here, and one play with a length is too few for a gig, so the
  // kind is "unknown".
  log('history.database', session(field(1, u32(12)), field(63, 'DJM-900'), field(41, '13/05/2022')));
  const unknown = { playDurationSec: null, playEndedAt: null, deckNumber: null, bpmAtPlay: null };
  const common = {
    sessionFile: file,
    sessionId: 12,
    sessionKind: 'unknown',
    sessionHardware: 'DJM-900',
    isLoaded: false,
  };
  expect(await new SeratoSessionReader(volume).readAllSessions()).toEqual([
    {
      ...common,
      ...unknown,
      filePath: '/Music/a.mp3',
      playedAt: at(60),
      playDurationSec: 86_400,
      playEndedAt: at(86_460),
      bpmAtPlay: 128,
    },
    { ...common, ...unknown, filePath: '/Music/b.mp3', playedAt: at(0), isTimeGuessed: true },
    { ...common, ...unknown, filePath: '/Music/cut.mp3', playedAt: at(0), isTimeGuessed: true },
    { ...common, ...unknown, filePath: '/Music/old.mp3', playedAt: at(5) },
  ]);
});

/**
 * With no times of their own, all five get the same one, which reaches the limit of five for
 * `isLoaded`.
 */
const untimed = Array.from({ length: 5 }, (_, song) => play(field(2, `/${song}.mp3`)));
// The untimed rows step through the fallbacks: time of the file, start in the index, then its
// date. In the last row the fifth play loses its end, which leaves too few for a gig, yet the
// others have lengths and so rule out "prep".
it.each([
  ['an evening', gig, session(field(1, u32(1)), field(63, 'DJM-900')), 'gig', at(0), false],
  ['an evening that the list of sessions lacks', gig, bytes(), 'gig', at(0), false],
  ['trying out at home', gig, session(field(1, u32(1)), field(63, 'Offline Player')), 'prep', at(0), false],
  ['songs put into a list', untimed, bytes(), 'prep', new Date(1000), true],
  ['the time of the session', untimed, session(field(1, u32(1)), field(43, wide(EVENING))), 'prep', at(0), true],
  ['its date', untimed, session(field(1, u32(1)), field(41, '2022-05-13')), 'prep', new Date('2022-05-13'), true],
  ['a session cut off', [bytes(...gig).subarray(0, -9)], bytes(), 'unknown', at(0), false],
])('tells what a session was: %s', async (_case, plays, index, sessionKind, playedAt, isLoaded) => {
  // Sets the file's time to one second after the epoch, the `new Date(1000)` of the row without an
  // index entry.
  utimesSync(log('Sessions/1.session', ...plays), 1, 1);
  // The name is not a number, so the reader skips this file despite its valid plays.
  log('Sessions/notes.session', ...gig);
  log('history.database', index);
  const reader = new SeratoSessionReader(volume);
  const [first] = await reader.readAllSessions();
  expect(first).toMatchObject({ sessionId: 1, sessionKind, playedAt, isLoaded });
});
