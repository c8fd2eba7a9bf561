/*
 * Pins down how rows of a record pool are scored, ordered and trusted against a wanted track.
 * Texts such as "Band - Song" become artist and title, go through the real scoring and ranking,
 * and the tests check tiers, order and confidence instead of raw scores. The last test needs no
 * scoring: it chooses among answers whose confidence is already given. No state is shared between
 * the tests.
 */
import { describe, expect, it } from 'vitest';
import type { PoolSearchVariant } from './dj-pool-recipes';
import { bestMatchConfidence, pickBestPoolResult, rankMatchingVariants, scoreMatch } from './pool-match';

/**
 * An empty side stays an empty text: " - Song" has no artist and can still reach tier 2, while
 * "Band - " has no title and scores 0.
 */
const track = (text: string) => {
  const [artist = '', title = ''] = text.split(' - ');
  return { artist, title };
};

describe('whether a row of a record pool is the wanted track', () => {
  // "Song Radio Edit" and "Song [Clean]" both simplify to "song", but their full titles differ too
  // much, hence tier 3. "Remix" consists of version words alone, so nothing is left to compare and
  // the tier is 0. The shared "2020" must not make two Cyrillic titles equal.
  it.each([
    ['Band - Song', 'Band - Song (Extended Mix)', 1],
    ['Band - Song Radio Edit', 'Band - Song [Clean]', 3],
    ['Simon & Garfunkel - Rock & Roll', 'Simon and Garfunkel - Rock and Roll', 1],
    ['Beyoncé feat. Jay-Z - Déjà Vu', 'Beyonce ft Jay Z - Deja Vu', 1],
    ['Ke$ha - L!ght', 'Kesha - Light', 1],
    ['A.B.C. - Song', 'ABC - Song', 1],
    ['Band - Song', 'Somebody - Song', 2],
    [' - Song', 'Band - Song', 2],
    ['Drake - One', 'Drake - One Dance', 0],
    ['Band - Song', 'Band - Another', 0],
    ['Band - Remix', 'Band - Remix', 0],
    ['Band - (Intro)', 'Band - (Intro)', 0],
    ['Band - ', 'Band - Song', 0],
    ['Кино - Группа крови', 'КИНО - Группа Крови (Clean)', 1],
    ['Кино - Группа крови', 'Кино - Пачка сигарет', 0],
    ['Кино - Катюша 2020', 'Кино - Перемен 2020', 0],
    ['YOASOBI - 夜に駆ける', 'YOASOBI - 夜に駆ける', 1],
    ['YOASOBI - 夜に駆ける', 'YOASOBI - アイドル', 0],
  ])('%s, found %s: tier %i', (wanted, found, tier) => {
    expect(scoreMatch(track(wanted), track(found))).toMatchObject({ tier, isMatch: tier > 0 });
  });

  it('puts the surest first and keeps the order of the pool among equals', () => {
    const names = ['Else - Song', 'Band - Other', 'Band - Song (Clean)', 'Band - Song (Dirty)'];
    const variants = names.map((name) => ({ id: name, ...track(name) }) as PoolSearchVariant);
    expect(rankMatchingVariants(variants, track('Band - Song')).map(({ id }) => id)).toEqual([
      'Band - Song (Clean)',
      'Band - Song (Dirty)',
      'Else - Song',
    ]);
  });

  it('puts the song itself before one whose title holds that of the song', () => {
    // "Part 20" comes first in the input, so keeping the order of the pool would fail here.
    const variants = ['Band - Part 20', 'Band - Part 2 (Clean)'].map((name) => track(name) as PoolSearchVariant);
    expect(rankMatchingVariants(variants, track('Band - Part 2'))[0]?.title).toBe('Part 2 (Clean)');
  });

  // The numbers in the titles must agree for "high": "2" against "20" or against none gives
  // "medium". A year such as 2019 is not counted as one.
  it.each([
    ['Night Line 2', 'Night Line 2 (Clean)', 'high'],
    ['Night Line 2', 'Night Line 20', 'medium'],
    ['Night Line 2', 'Night Line', 'medium'],
    ['Night Line Forever', 'Night Line Forever 2019', 'high'],
  ])('%s, found only %s: %s', (title, found, confidence) => {
    const variant = { artist: 'Band', title: found, variantLabel: 'Clean' } as PoolSearchVariant;
    expect(bestMatchConfidence({ artist: 'Band', title }, [variant])).toBe(confidence);
  });

  it('puts the wanted version first, and is not sure of another one', () => {
    const remix = 'Song (Tideline Remix)';
    const variants = [{ title: 'Song', variantLabel: 'Instrumental' }, { title: 'Song' }, { title: remix }].map(
      (variant) => ({ artist: 'Band', variantLabel: 'Clean', ...variant }) as PoolSearchVariant,
    );
    const [instrumental, plain] = variants;
    // Both titles are "Song", so only the label "Instrumental" can put the first variant behind.
    expect(rankMatchingVariants(variants, track('Band - Song'))[0]).toBe(plain);
    expect(rankMatchingVariants(variants, track(`Band - ${remix}`))[0]?.title).toBe(remix);
    expect(bestMatchConfidence(track(`Band - ${remix}`), variants)).toBe('high');
    // Without the remix, the best row is still the right song, but in another version, which
    // lowers "high" to "medium".
    expect(bestMatchConfidence(track(`Band - ${remix}`), variants.slice(0, 2))).toBe('medium');
    expect(bestMatchConfidence(track('Band - Song'), instrumental ? [instrumental] : [])).toBe('medium');
  });

  it('picks the surest pool that has something', () => {
    const variants = [{} as PoolSearchVariant];
    const results = [
      { pool: 1, variants: [], matchConfidence: 'high' as const },
      { pool: 2, variants },
      { pool: 3, variants, matchConfidence: 'medium' as const },
      { pool: 4, variants, matchConfidence: 'high' as const },
      { pool: 5, variants, matchConfidence: 'high' as const },
    ];
    // Pool 1 is "high" but empty, so it drops out; of the equals 4 and 5, the earlier wins.
    expect(pickBestPoolResult(results)?.pool).toBe(4);
    // With no confidence given, the first pool that holds anything is taken.
    expect(pickBestPoolResult(results.slice(0, 2))?.pool).toBe(2);
    expect(pickBestPoolResult(results.slice(0, 1))).toBeUndefined();
  });
});
