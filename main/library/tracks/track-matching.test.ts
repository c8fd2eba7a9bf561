/*
 * Checks the library search against a real test database with nine tracks, and the splitting of
 * artist credits on its own. Tags are stored through the repository, which also fills the text
 * index, and the matcher then reads that index through a mocked query function passing its SQL to
 * the same database. Results are compared as "artists - title" texts. The database is shared and
 * not reset between tests, so their order matters.
 */
import { afterAll, beforeAll, describe, expect, it, vi } from 'vitest';
import type { TrackTags } from '../../../common/library';
import { openTestDatabase } from '../../database/testing';
import type { SqlQueryRunner } from '../../database/worker/database-worker-service';
import { logger } from '../../logger';
import { parseArtistString } from '../../matching/artist-names';
import { TrackMatching } from './track-matching';
import { TrackRepository } from './track-repository';

/**
 * The position matters twice: index 2 becomes the file `/m/2.mp3` and, in a fresh database, the
 * track with id 3. New entries belong at the end.
 */
const LIBRARY: TrackTags[] = [
  { artist: ['Blue Canal'], title: 'Harbour Lights (Extended Mix)' },
  { artist: ['Blue Canal', 'Mira Oto'], title: 'Harbour Lights' },
  { artist: ['Mira Oto'], title: 'Glass Rivers' },
  { artist: ['Café Été'], title: "Don't Stop" },
  { artist: ['Nobody'], title: 'Harbour Master' },
  { artist: ['김 하늘'], title: '푸른 밤' },
  { artist: ['박 하늘'], title: '푸른 밤' },
  { artist: ['T.O.W.N.'], title: 'Harbour' },
  { artist: ['Town'], title: 'S.A.I.L.' },
];

let database: ReturnType<typeof openTestDatabase>;
let matching: TrackMatching;
const query = vi.fn<SqlQueryRunner['query']>();

beforeAll(() => {
  database = openTestDatabase();
  database.run("INSERT INTO folders (id, path) VALUES (1, '/m')");
  const tracks = new TrackRepository();
  // addTrack stores only the row; updateTrackTags writes the tags and their index entry, without
  // which the search would find nothing. Should addTrack yield null, id 0 matches no row and the
  // track stays without tags.
  for (const [index, tags] of LIBRARY.entries())
    tracks.updateTrackTags(tracks.addTrack(`/m/${index}.mp3`, 1)?.id ?? 0, tags);
  // Being async, it turns an error thrown by the database into a rejected promise, which the
  // matcher counts as one failed query.
  query.mockImplementation(async (sql, params) => database.query(sql, params));
  matching = new TrackMatching({ query } as SqlQueryRunner);
});
afterAll(() => database.close());

const titles = async (...asked: Parameters<TrackMatching['matchTracks']>) =>
  (await matching.matchTracks(...asked)).map(({ id }) => {
    // Ids start at 1, the array at 0. An unknown id gives "undefined - undefined", so the
    // comparison fails with a readable text.
    const { artist, title } = LIBRARY[id - 1] ?? {};
    return `${artist?.join(', ')} - ${title}`;
  });

describe('the library search', () => {
  // Each list must match exactly, so a surplus hit fails too: the two songs named 푸른 밤 differ only
  // in the artist's surname. The swapped case succeeds only in the second pass, as its twin with
  // `disableSwapFallback` shows.
  it.each([
    ['a track by its exact name', { artist: 'Mira Oto', title: 'Glass Rivers' }, ['Mira Oto - Glass Rivers']],
    ['spellings without accents', { artist: 'cafe ete', title: 'Dont Stop (Remix)' }, ["Café Été - Don't Stop"]],
    ['swapped names', { artist: 'Glass Rivers', title: 'Mira Oto' }, ['Mira Oto - Glass Rivers']],
    ['a guest in the title', { artist: 'Café Été', title: "Don't Stop ft. Mira Oto" }, ["Café Été - Don't Stop"]],
    ['a title alone', { title: 'Glass Rivers' }, ['Mira Oto - Glass Rivers']],
    ['an artist and a title in one', { title: 'Mira Oto Glass Rivers' }, ['Mira Oto - Glass Rivers']],
    ['a surname of one letter', { artist: '김 하늘', title: '푸른 밤' }, ['김 하늘 - 푸른 밤']],
    ['initials', { artist: 'T.O.W.N.', title: 'Harbour' }, ['T.O.W.N. - Harbour']],
    ['initials without their dots', { artist: 'TOWN', title: 'Harbour' }, ['T.O.W.N. - Harbour']],
    ['a title of initials', { artist: 'Town', title: 'S.A.I.L.' }, ['Town - S.A.I.L.']],
    ['a title of initials without their dots', { artist: 'Town', title: 'SAIL' }, ['Town - S.A.I.L.']],
    ['initials as free text without dots', { term: 'sail' }, ['Town - S.A.I.L.']],
    ['initials as free text', { term: 's.a.i.l' }, ['Town - S.A.I.L.']],
    ['free text', { term: 'glass riv' }, ['Mira Oto - Glass Rivers']],
    [
      'nothing for swapped names when told so',
      { artist: 'Glass Rivers', title: 'Mira Oto', disableSwapFallback: true },
      [],
    ],
    ['nothing for half a name', { artist: 'Mira Oto', title: '' }, []],
    ['nothing for words that say nothing', { term: 'a or b' }, []],
    ['nothing for a stranger', { artist: 'Blue Whale', title: 'Harbour Song of the North' }, []],
  ])('finds %s', async (_case, asked, expected) => {
    expect(await titles(asked)).toEqual(expected);
  });

  it('puts the track with all the names first', async () => {
    // "feat." parts the credit, so each name also gets its own query of weight 600, beside those
    // for the whole credit.
    expect(await titles({ artist: 'Blue Canal feat. Mira Oto', title: 'Harbour Lights' })).toEqual([
      'Blue Canal, Mira Oto - Harbour Lights',
      'Blue Canal - Harbour Lights (Extended Mix)',
    ]);
  });

  it('never finds a deleted track', async () => {
    // This is Glass Rivers, and it stays deleted for the tests that follow.
    database.run("UPDATE tracks SET isDeleted = 1 WHERE filePath = '/m/2.mp3'");
    expect(await titles({ artist: 'Mira Oto', title: 'Glass Rivers' })).toEqual([]);
  });

  it('goes on when one of its questions fails', async () => {
    const warn = vi.spyOn(logger, 'warn').mockReturnValue();
    // Only the first query, the exact phrase of weight 1000, is rejected. The one of weight 800
    // still answers; matchTracks would throw only if all had failed.
    query.mockRejectedValueOnce(new Error('fts5: syntax error'));
    expect(await titles({ artist: 'Café Été', title: "Don't Stop" })).toHaveLength(1);
    expect(warn).toHaveBeenCalledOnce();
  });
});

// Order counts, since the matcher asks singly for the first two names only. "Bandanna" shows that
// "and" within a word parts nothing.
it.each([
  ['Blue Canal feat. Mira & Oto', ['Blue Canal', 'Mira', 'Oto']],
  ['A, B; A x C', ['A', 'B', 'C']],
  ['Bandanna', ['Bandanna']],
  ['', []],
])('parts the credit %j', (credit, names) => {
  expect(parseArtistString(credit)).toEqual(names);
});
