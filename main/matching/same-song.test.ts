/*
 * Checks which of the songs found for a query are trusted and which are marked doubtful. Each row
 * of the table runs the one test body, which turns short texts into songs, passes them to
 * markDoubtful and compares the marks by position. The rows cover queries with an artist, with a
 * title alone and with a free term, which take different paths there.
 */
import { expect, it } from 'vitest';
import { markDoubtful } from './same-song';

const song = (credit: string, title: string) => ({ artists: credit.split(', '), title });

// A row holds the end of the test's name, the query, the found songs as "artists: title", and how
// many of them, from the start, are to be trusted. For "Glass 8" that is 1: "Glass 08" has the
// same number, "Glass 7" another.
it.each([
  ['all versions', { artist: 'Blue Canal', title: 'Harbour' }, ['Blue Canal: Harbour', 'Blue Canal: Harbour (Dub)'], 2],
  [
    'a guest named in either place',
    { artist: 'Mira Oto', title: 'Rain ft. Blue Canal' },
    ['Mira Oto, Blue Canal: Rain'],
    1,
  ],
  ['other spellings', { artist: 'Café Été', title: 'Ça va? - Remastered 2011' }, ['CAFE ETE: Ca Va'], 1],
  ['initials with and without dots', { artist: 'TOWN', title: 'S.A.I.L.' }, ['T.O.W.N.: SAIL', 'Town: S.A.I.L'], 2],
  ['no title that only begins alike', { artist: 'Blue Canal', title: 'One' }, ['Blue Canal: One Dance'], 0],
  [
    'no other part of a series',
    { artist: 'Mira Oto', title: 'Glass 8' },
    ['Mira Oto: Glass 08', 'Mira Oto: Glass 7'],
    1,
  ],
  [
    'no other part in brackets',
    { artist: 'Mira Oto', title: 'Glass (Part 2)' },
    ['Mira Oto: Glass - Pt. II', 'Mira Oto: Glass', 'Mira Oto: Glass (Part 1)'],
    2,
  ],
  [
    'no imitation',
    { artist: 'Mira Oto', title: 'Rain' },
    ['Mira Oto: Rain (Live)', 'Mira Oto: Rain (Karaoke Version)', 'Mira Oto Tribute Band: Rain'],
    1,
  ],
  [
    'no namesake of the artist',
    { artist: 'Ada Row', title: 'Rain' },
    ['Ada Marsh, Otis Row: Rain', 'Ada Rowland: Rain'],
    0,
  ],
  ['a song of their own before one as a guest', { artist: 'Ada', title: 'Rain' }, ['Ada: Rain', 'Otis, Ada: Rain'], 1],
  [
    'the one song of a title',
    { title: 'Glass Rivers' },
    ['Mira Oto: Glass Rivers', 'Mira Oto: Glass Rivers (Edit)'],
    2,
  ],
  ['the one song of a band with several names', { title: 'Rain' }, ['Mira & The Otos: Rain'], 1],
  ['none of several with one title', { title: 'Rain' }, ['Mira Oto: Rain', 'Blue Canal: Rain'], 0],
  ['an artist written into the title', { title: 'Mira Oto Rain' }, ['Mira Oto: Rain', 'Mira Oto: Rain Dance'], 1],
  ['whatever was searched for freely', { term: 'rain' }, ['Mira Oto: Rain', 'Blue Canal: Rainbow'], 2],
])('trusts %s', (_case, asked, found, count) => {
  const songs = found.map((text) => song(...(text.split(': ') as [string, string])));
  const isTrusted = markDoubtful(asked, songs).map(({ isDoubtful }) => !isDoubtful);
  // Trusted songs must stand first in a row: with three songs and a count of 2, true, true, false
  // is expected. A count of 0 wants all of them doubtful.
  expect(isTrusted).toEqual(found.map((_song, index) => index < count));
});
