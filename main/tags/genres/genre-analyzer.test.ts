/*
 * Checks how genre spellings are grouped, which genres are reported as invalid, and how compound
 * genres are cut. The cases go through the exported functions, so grouping and detection are
 * tested by way of the whole analysis.
 */
import { describe, expect, it } from 'vitest';
import { analyzeGenres, parseCompoundGenre } from './genre-analyzer';

/**
 * Gives each genre a count of one, which has no influence on groups or reasons.
 */
const analyze = (...genres: string[]) => analyzeGenres(Object.fromEntries(genres.map((genre) => [genre, 1])), 0);

// "R&B" becomes "randb" and "RnB" stays "rnb", so they form no group. Genres of signs alone have
// an empty key and are left out.
it.each<[genres: string[], groups: [normalized: string, suggested: string][]]>([
  [['Hip-Hop', 'hip hop', 'HipHop', 'Hip/Hop'], [['hiphop', 'Hip-Hop']]],
  [['Dance Hall', 'dance-hall', 'Dancehall'], [['dancehall', 'Dancehall']]],
  [['House / Techno', 'House - Techno'], [['housetechno', 'House / Techno']]],
  [['Drum & Bass', 'Drum and Bass'], [['drumandbass', 'Drum & Bass']]],
  [['R&B', 'RnB'], []],
  [['HOUSE', 'house'], [['house', 'HOUSE']]],
  [['Техно', 'техно', 'Шансон', '演歌', '!!!', '???'], [['техно', 'Техно']]],
])('%j are spellings of %j', (genres, groups) => {
  const found = analyze(...genres).variations;
  expect(found.map(({ normalized, suggestedCanonical }) => [normalized, suggestedCanonical])).toEqual(groups);
});

describe('genres that are none', () => {
  it('are named with a reason, and counted', () => {
    const { invalid, statistics, genres } = analyze('Zouk', '1999', 'N/A', 'Rock/Pop', 'ambient', 'Rock – Pop');
    expect(invalid).toEqual([
      { genre: '1999', reason: 'year', confidence: 1 },
      { genre: 'N/A', reason: 'placeholder', confidence: 1 },
      { genre: 'Rock/Pop', reason: 'compound', confidence: 0.9 },
    ]);
    // "N/A" has a slash but is a placeholder, and a long dash alone makes no compound, which
    // leaves "Rock/Pop".
    expect(statistics).toMatchObject({ totalUniqueGenres: 6, invalidGenres: 3, compoundGenres: 1 });
    // Sorting goes by character code, which puts capitals before small letters.
    expect(genres.slice(-2)).toEqual(['Zouk', 'ambient']);
  });

  it.each([
    ['Rock / Pop / Rock', ['Rock', 'Pop']],
    ['Rock – Pop', ['Rock', 'Pop']],
    ['Electronic; Dance', ['Electronic', 'Dance']],
    [' Rock ', [' Rock ']],
    ['Techno (Peak Time / Driving)', ['Techno (Peak Time / Driving)']],
    ['House (Soulful) / Disco', ['House (Soulful)', 'Disco']],
  ])('%s is %j', (genre, parts) => {
    expect(parseCompoundGenre(genre)).toEqual(parts);
  });
});
