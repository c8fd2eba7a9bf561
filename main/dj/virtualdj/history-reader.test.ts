/*
 * Writes day lists into a temporary "History" folder and checks what the reader makes of them:
 * which files count as a day, how long each play lasted, and whether the day was a gig. Durations
 * and kind are not in the lists but follow from the start times, so the tests vary these times.
 */
import { mkdirSync, mkdtempSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { sessionIdFromFilename, VirtualDJHistoryReader } from './history-reader';

let folder: string;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'harbenlow-history-'));
});
afterEach(() => rmSync(folder, { recursive: true }));

const EVENING = 1_741_386_000;
/**
 * The start is taken from "lastplaytime" alone; the reader ignores "time".
 */
const header = (seconds: number, tags = '') =>
  `#EXTVDJ:<time>23:20</time><lastplaytime>${seconds}</lastplaytime>${tags}`;

function writeList(name: string, ...lines: string[]): void {
  const path = join(folder, 'History', name);
  mkdirSync(join(path, '..'), { recursive: true });
  writeFileSync(path, lines.join('\r\n'));
}

async function play(...lines: string[]) {
  writeList('2025-03-07.m3u', ...lines);
  return new VirtualDJHistoryReader(folder).readAllSessions();
}

test('reads the lists of all days, wherever they lie', async () => {
  const tags = '<artist>Ana &amp; Bo</artist><title>A$$AP 💿</title>';
  // The path without a header line before it is dropped, as a header serves one path only.
  writeList('2025/2025-03-07.M3U', '#EXTM3U', header(EVENING, tags), ' C:\\Music\\a.mp3 ', '', '/no/header.mp3');
  for (const name of ['2025-13-01.m3u', '2025-03-06.txt', '.2025-03-05.m3u', 'set.m3u']) {
    writeList(name, header(EVENING), '/a.mp3');
  }
  // The link is not followed, or the same play would appear twice.
  symlinkSync(join(folder, 'History/2025'), join(folder, 'History/link'));
  expect(await new VirtualDJHistoryReader(folder).readAllSessions()).toEqual([
    {
      filePath: 'C:\\Music\\a.mp3',
      artist: 'Ana &amp; Bo',
      title: 'A$$AP 💿',
      playedAt: new Date(EVENING * 1000),
      playDurationSec: 180,
      playEndedAt: new Date((EVENING + 180) * 1000),
      sessionFile: join(folder, 'History/2025/2025-03-07.M3U'),
      sessionId: 20250307,
      sessionKind: 'unknown',
    },
  ]);
  expect(await new VirtualDJHistoryReader(join(folder, 'none')).readAllSessions()).toEqual([]);
});

test('takes a play to last until the next', async () => {
  const starts = [700, 0, 0, 60].flatMap((seconds) => [header(EVENING + seconds), `/${seconds}.mp3`]);
  const plays = await play(...starts, header(EVENING + 5), '#EXTVDJ:<title>no time</title>', '/untimed.mp3');
  // Sorted by start, the gaps are 0, 60 and 640 seconds. No gap gives no duration, 640 is capped
  // at 600, and the last play is taken as 180. The header at 5 seconds is replaced by one without
  // a time, so its path is dropped.
  expect(plays.map(({ filePath, playDurationSec }) => [filePath, playDurationSec])).toEqual([
    ['/0.mp3', null],
    ['/0.mp3', 60],
    ['/60.mp3', 600],
    ['/700.mp3', 180],
  ]);
});

// Five plays have four gaps, and the last play counts as well, which makes five. The other rows
// fail by too few plays, gaps too short, or too few different tracks.
test.each([
  ['gig', 5, 120, 5],
  ['unknown', 4, 120, 4],
  ['unknown', 8, 20, 8],
  ['unknown', 8, 120, 4],
])('calls a day a %s with %i plays every %i seconds of %i tracks', async (kind, plays, gap, tracks) => {
  const lines = Array.from({ length: plays }, (_, index) => [header(EVENING + index * gap), `/${index % tracks}.mp3`]);
  expect(new Set((await play(...lines.flat())).map(({ sessionKind }) => sessionKind))).toEqual(new Set([kind]));
});

// The number is 2025 × 10000 + 3 × 100 + 7. The name must be the date and nothing more.
test.each([
  ['/h/2025-03-07.m3u', 20250307],
  ['/h/2025-00-07.m3u', undefined],
  ['/h/2025-03-32.m3u', undefined],
  ['/h/x2025-03-07.m3u', undefined],
])('%s is the session %s', (file, id) => expect(sessionIdFromFilename(file)).toBe(id));
