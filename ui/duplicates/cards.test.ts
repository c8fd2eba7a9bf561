/*
 * Checks how clusters become cards, what goes when a file is kept, and how files and genres are
 * listed. The clusters come from a short notation in which a letter is a file and a pair of
 * letters a link between two files. Most expectations are written in the same letters, so "1: ab"
 * is card 1 with files a and b.
 */
import { expect, test } from 'vitest';
import type { ClusterTrackMetadata, DuplicateClusterView } from '../../common/duplicates';
import { buildCards, countGenres, findRemovals, listFiles } from './cards';
import { withoutTracks } from './clusters';

/** A cluster of files named by the letters of the pairs that link them: "ab bc". */
function cluster(id: number, links: string, metadata: Record<string, ClusterTrackMetadata> = {}): DuplicateClusterView {
  const pairs = links.split(' ');
  // Joining the pairs and taking the letters once gives the files in the order in which they first
  // occur: "ab bc" becomes a, b, c.
  const names = [...new Set(pairs.join(''))];
  const tracks = names.map((path, index) => ({ path, trackId: id * 10 + index, metadata: metadata[path] ?? {} }));
  // Taking a string apart like an array yields its letters, so "ab" links a to b. The ids start at
  // ten times the cluster's, which keeps them distinct between clusters of up to ten pairs.
  const groups = pairs.map(([track1Path = '', track2Path = ''], index) => ({
    id: id * 10 + index,
    track1Path,
    track2Path,
    confidence: 'high' as const,
    confidenceScore: 90,
    artistScore: 100,
    titleScore: 100,
    bpmScore: 100,
    fingerprintScore: null,
  }));
  return {
    id: String(id),
    scanId: 1,
    confidence: 'high',
    avgConfidenceScore: 90,
    trackCount: tracks.length,
    tracks,
    groupIds: groups.map((group) => group.id),
    groups,
    audioMatchCount: 0,
    metadataOnlyCount: pairs.length,
  };
}

const shown = (cards: { id: string; tracks: { path: string }[] }[]) =>
  cards.map(({ id, tracks }) => `${id}: ${tracks.map(({ path }) => path).join('')}`);

test.each([
  ['Tune (Original Mix)', 'tune (Extended Mix)', true],
  ['Tune', 'Tune (Clean) (Intro Dirty)', true],
  ['Tune (Somebody Remix)', 'Tune (Radio Edit)', true],
  ['Tune', 'Tune (12mix) (Album Version)', true],
  ['Tune', 'Tune (Live)', false],
  ['Tune', 'Tune (Mixed by Somebody)', false],
])('"%s" and "%s" share one card: %s', (title, other, isShared) => {
  // The first file alone decides which song a cluster is, so the others need no metadata. The
  // artists of the first two differ in case, which must not matter; the third has another artist
  // and stays apart in all cases.
  const clusters = [
    cluster(1, 'ab', { a: { artist: 'One', title } }),
    cluster(2, 'cd', { c: { artist: 'ONE', title: other } }),
    cluster(3, 'ef', { e: { artist: 'Other', title } }),
  ];
  expect(shown(buildCards(clusters, true))).toEqual([...(isShared ? ['1: abcd'] : ['1: ab', '2: cd']), '3: ef']);
});

test('versions apart each have a card, but for one that only a single file has', () => {
  // The versions are clean for a and c, dirty for b, instrumental for d, whose title also says
  // dirty, and none for e and f. With one file each, b and d get no card.
  const titles = {
    a: { title: 'Tune (Clean)' },
    b: { title: 'Tune (Dirty)' },
    c: { title: 'Tune (Super Clean)' },
    d: { title: 'Tune Instrumental (Dirty)' },
    e: { title: 'Tune' },
    f: {},
  };
  const whole = cluster(2, 'xy');
  const cards = buildCards([cluster(1, 'ab bc cd de ef', titles), whole], false);
  expect(shown(cards)).toEqual(['1-clean: ac', '1-none: ef', '2: xy']);
  expect(cards[2]).toBe(whole);
});

test('a kept file takes the place of those that are like it, never of files that its card does not show', () => {
  // The first card shows a and c, as b and d are another version. Of the four links, only the one
  // between a and c has both ends on it.
  const [card] = buildCards([cluster(1, 'ab ac bc cd', { b: { title: '(Dirty)' }, d: { title: '(Dirty)' } })], false);
  const removalsFor = (path: string) =>
    card &&
    findRemovals(card)
      .get(path)
      ?.map(({ file, request }) => [file.path, request.action]);
  expect(removalsFor('a')).toEqual([['c', 'keep_first']]);
  expect(removalsFor('c')).toEqual([['a', 'keep_second']]);

  // Without titles both clusters pass for the same song and share a card. Keeping a removes b,
  // which is linked to it, but not c, d or e.
  const [combined] = buildCards([cluster(1, 'ab bc'), cluster(2, 'de')], true);
  expect(combined && findRemovals(combined).get('a')).toHaveLength(1);
});

test('a file no longer counts as heard alike once its copy has gone', () => {
  // The pair of a and b scores 100, the other two 50. Without b only the pair of a and c is left,
  // so the best score of both falls to 50 and the pair counts as a metadata match.
  const heard = cluster(1, 'ab ac bc');
  const groups = heard.groups.map((pair, index) => ({ ...pair, fingerprintScore: index === 0 ? 100 : 50 }));
  const [left] = withoutTracks(heard.tracks.slice(1, 2).map(({ trackId }) => trackId))([{ ...heard, groups }]);
  expect(left?.tracks.map(({ path, metadata }) => [path, metadata.bestFingerprintScore])).toEqual([
    ['a', 50],
    ['c', 50],
  ]);
  expect(left).toMatchObject({ audioMatchCount: 0, metadataOnlyCount: 1 });
});

test('files that cannot be reached stand last, and each once', () => {
  const card = cluster(1, 'ab ac', { a: { isVolumeOffline: true } });
  const twice = { tracks: [...card.tracks, ...card.tracks] };
  expect(listFiles(twice).map(({ path }) => path)).toEqual(['b', 'c', 'a']);
});

test('the cards of each genre are counted', () => {
  // An entry can hold several genres, split at a bar or a comma, and "House, " leaves an empty
  // name that is dropped. House is on two files of the first card but counts once there.
  const cards = [
    cluster(1, 'ab ac', { a: { genre: ['House | Techno'] }, b: { genre: ['House, '] } }),
    cluster(2, 'de', { d: { genre: ['House'] } }),
  ];
  expect(Object.fromEntries(countGenres(cards))).toEqual({ House: 2, Techno: 1 });
});
