import { describe, expect, it } from 'vitest';
import { calculateBPMSimilarity } from './bpm-similarity';
import { scoreCandidate } from './candidate-score';
import { calculateTrackMatchScore, type MatchableTrack } from './compare-tracks';
import { readFingerprint } from './fingerprint';
import { calculateFingerprintSimilarity } from './fingerprint-similarity';
import { bySurety, findPotentialDuplicates } from './potential-duplicates';
import { normalizeForComparison, passesStrictFieldGate, sanitizeTitleForMatching } from './text-similarity';

const track = (values: Partial<MatchableTrack> = {}): MatchableTrack => ({
  artist: 'Blue Canal',
  title: 'Harbour Lights',
  filePath: `/music/${JSON.stringify(values)}.mp3`,
  fileSize: 0,
  duration: 0,
  ...values,
});
/** A fingerprint in a form of its own, whose every byte has this value. */
const print = (value: number, length = 400, duration?: number) =>
  readFingerprint(Buffer.alloc(length, value).toString('base64'), duration);

it.each([
  ['Blue Canal ft. Mira & Oto', 'blue canal featuring mira and oto'],
  ["Don’t  Stop 'Til (feat. X)", 'dont stop til (feat. x)'],
  ['RMX vs. Gonna', 'remix versus going to'],
])('normalises %s', (text, expected) => {
  expect(normalizeForComparison(text)).toBe(expected);
});

it.each([
  ['Song (Extended Mix)', 'Song'],
  ['Song - Live [2020]', 'Song'],
  ['(Intro)', '(Intro)'],
])('shortens the title %s', (title, expected) => {
  expect(sanitizeTitleForMatching(title)).toBe(expected);
});

it.each([
  [undefined, 128, 0.5, 'different'],
  [126, 128, 1, 'exact'],
  [128, 64, 0.85, 'half-time'],
  [64, 128, 0.85, 'double-time'],
  [128, 96, 0.75, 'pitch-shifted'],
  [128, 124, 0.88, 'different'],
  [120, 135, 0.45, 'different'],
  [100, 180, 0, 'different'],
])('compares tempo %s with %s', (one, other, score, relationship) => {
  const similarity = calculateBPMSimilarity(one, other);
  expect(similarity.relationship).toBe(relationship);
  expect(similarity.score).toBeCloseTo(score);
});

describe('two tracks', () => {
  it.each([
    ['without a tempo', {}, {}, 97.5, 'high', 'probable'],
    ['with one tempo', { bpm: 120 }, { bpm: 120 }, 100, 'high', 'exact'],
    [
      'of another size',
      { bpm: 120, fileSize: 10_000_000 },
      { bpm: 120, fileSize: 10_600_000 },
      100,
      'high',
      'metadata',
    ],
    ['without an artist', { artist: '' }, { artist: '' }, 50, 'low', 'false'],
    [
      'with one fingerprint',
      { bpm: 120, fingerprint: print(7) },
      { bpm: 120, fingerprint: print(7) },
      100,
      'high',
      'exact',
    ],
    [
      'with opposite fingerprints',
      { bpm: 120, fingerprint: print(0) },
      { bpm: 120, fingerprint: print(255) },
      60,
      'low',
      'false',
    ],
    [
      'with half a fingerprint',
      { bpm: 120, fingerprint: print(7) },
      { bpm: 120, fingerprint: print(7, 200) },
      80,
      'medium',
      'version',
    ],
    [
      'with fingerprints of other lengths',
      { bpm: 120, fingerprint: print(7, 400, 100) },
      { bpm: 120, fingerprint: print(7, 400, 250) },
      60,
      'low',
      'false',
    ],
    ['with titles too different to compare', {}, { title: 'x'.repeat(50) }, 0, 'low', undefined],
  ])('%s', (_case, one, other, overall, confidence, duplicateType) => {
    const score = calculateTrackMatchScore(track(one), track({ ...other, filePath: '/music/other.mp3' }));
    expect(score.overall).toBeCloseTo(overall);
    expect(score).toMatchObject({ confidence, ...(duplicateType && { duplicateType }) });
  });

  it('are explained in words', () => {
    const one = track({ bpm: 128, fileSize: 1000, duration: 200, fingerprint: print(7) });
    const other = track({
      artist: 'Blue Canal Mira Oto',
      bpm: 64,
      fileSize: 930,
      duration: 204,
      fingerprint: readFingerprint('AA'),
    });
    expect(calculateTrackMatchScore(one, other).reasoning).toEqual({
      artistMatch: 'Exact match',
      titleMatch: 'Exact match',
      bpmMatch: 'Half-time relationship detected',
      fingerprintMatch: 'Fingerprint too short',
      fileSizeMatch: 'Similar file size',
      durationMatch: 'Similar duration',
    });
  });

  it('are found among many of one name, unless they are hidden', () => {
    const sound = { fingerprint: print(7) };
    const list = [
      track({ title: 'Harbour Nights' }),
      track({ bpm: 1 }),
      track({ bpm: 2 }),
      track({ title: 'Zebra' }),
      // Without an artist, only the sound can tell.
      track({ artist: '', title: 'Track 01', filePath: 'a', ...sound }),
      track({ artist: '', title: 'Track 01', filePath: 'b' }),
      track({ artist: '', title: 'Track 01', filePath: 'c', ...sound }),
    ];
    const found = (isHidden?: (one: MatchableTrack, other: MatchableTrack) => boolean) =>
      findPotentialDuplicates(list, { isHidden })
        .sort(bySurety)
        .map(({ track1, track2 }) => [list.indexOf(track1), list.indexOf(track2)]);
    expect(found()).toEqual([
      [1, 2],
      [1, 0],
      [2, 0],
      [4, 6],
    ]);
    expect(found((_one, other) => other === list[0])).toEqual([
      [1, 2],
      [4, 6],
    ]);
  });
});

describe('fingerprints', () => {
  // Two songs as the fingerprinting program prints them, and the first one's features as it lists them.
  const one = 'AQAADZGSMEwiJQyaEnkV4hXmR0I_WOcQP4VehN-ILzmeqviSZQBhhCXGGAYIAQ';
  const other = 'AQAAD1MiRYuUKfiIZ_CloI-S4jSU53iOV8e0Es2JLp4NKxp8dC0Aw4BgBlFhhBAA';
  const words = [
    1672419573, 1672436933, 1673461188, 1673510852, 1670692544, 1641332432, 1631960688, 1627831857, 1627895347,
    1612052002, 1628857890, 1631003938, 1629756450,
  ];

  it('are unpacked, so that their bits tell how alike two songs sound', () => {
    expect([...(readFingerprint(one).words ?? [])]).toEqual(words);
    const compare = (text: string) => calculateFingerprintSimilarity(readFingerprint(one), readFingerprint(text));
    expect(compare(one)).toEqual({ score: 100, reason: 'Audio fingerprints match (same recording)' });
    expect(compare(other)).toEqual({ score: 39, reason: 'Audio fingerprints different' });
  });

  it.each([
    ['cut off', one.slice(0, -4)],
    ['with more than it should hold', `${one}AAAA`],
    ['empty', 'AQAAAA'],
    ['of another program', Buffer.alloc(40, 7).toString('base64')],
  ])('are compared as they are when one is %s', (_case, text) => {
    expect(readFingerprint(text).words).toBeUndefined();
    expect(calculateFingerprintSimilarity(readFingerprint(text), readFingerprint(text)).score).toBe(100);
  });
});

describe('an answer to a search', () => {
  const query = { artist: 'Blue Canal', title: 'Harbour Lights' };
  it.each([
    ['the very track', query, { ...query }, 1000 + 500 + 400],
    ['its tempo', { ...query, bpm: 120 }, { ...query, bpm: 121 }, 1000 + 500 + 400 + 50],
    ['a hopeless title', query, { ...query, title: 'y'.repeat(60) }, 100],
    ['a hopeless artist', query, { ...query, artist: 'y'.repeat(60) }, 300],
    ['a track without tags', query, { artist: '', title: '' }, 1000 * 0.15 * 0.2 * 0.5],
    ['other accents', { artist: 'noel', title: 'ete' }, { artist: 'Noël', title: 'Été' }, 1000 + 500 + 400],
    ['free text', { term: 'harbour lights' }, { ...query }, 1000 + 500],
  ])('%s', (_case, asked, candidate, expected) => {
    expect(scoreCandidate(1000, asked, candidate)).toBeCloseTo(expected);
  });

  it('must be alike as a whole when artist and title were swapped', () => {
    expect(passesStrictFieldGate(query, { artist: 'Blue Canal', title: 'Harbour Lights (Live)' })).toBe(true);
    expect(passesStrictFieldGate(query, { artist: 'Blue Canal and the Long Orchestra', title: 'Harbour Lights' })).toBe(
      false,
    );
  });
});
