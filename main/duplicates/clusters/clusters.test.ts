/*
 * Asks a test library for its duplicates the way the app does and checks paging, filters, order
 * and counts. The library is filled and scanned once, and all tests share it. The test that
 * changes a tag stands last, so the others see the tags as they were added.
 */
import { afterAll, beforeAll, expect, it } from 'vitest';
import type { ClusterFilters, ClusterPage } from '../../../common/duplicates';
import { programId } from '../../dj/program-rows';
import { openTestLibrary, type TestLibrary } from '../testing';
import { countGenres } from './genre-counts';

let library: TestLibrary;
beforeAll(async () => {
  library = await openTestLibrary();
  const add = (name: string, title: string, tags = {}) =>
    library.addTrack(name, { artist: ['Blue Canal'], title, bpm: 120, ...tags });
  add('a1.mp3', 'Été à 100%', { genre: ['Deep House|Soul'], bitrate: 128, fileSize: 30 });
  add('a2.mp3', 'Été à 100%', { genre: ['Deep House|Soul'], bitrate: 320, fileSize: 20 });
  add('a3.mp3', 'Été à 100%', { bitrate: 320 });
  add('b1.mp3', 'Signs', { genre: ['Techno'] });
  add('b2.mp3', 'Signs (Radio Edit)', { bpm: 90 });
  // Five plain pairs, which make seven clusters together with a and b.
  for (const letter of 'cdefg') for (const copy of [1, 2]) add(`${letter}${copy}.mp3`, `Song ${letter}`);
  const { db } = library;
  // Track 1 is a1, the first one added. Its cues are in one program and its crate in another, so
  // that both have to be merged.
  db.run('INSERT INTO dj_track_data (id, trackId, djAppId) VALUES (1, 1, ?)', [programId(db, 'serato')]);
  db.run('INSERT INTO dj_cue_points (djTrackDataId, "index", positionMs) VALUES (1, 0, 0), (1, 1, 500)');
  db.run("INSERT INTO dj_crates (id, djAppId, name, path) VALUES (1, ?, 'Warm-up', 'Warm-up')", [
    programId(db, 'virtualdj'),
  ]);
  db.run('INSERT INTO dj_crate_tracks (crateId, trackId) VALUES (1, 1)');
  // The scan has to come after all tracks are added, since the tests read the clusters that it
  // stores.
  await library.ask('duplicates:scan-start', {});
});
afterAll(() => library.close());

/**
 * One letter for each cluster, from the name of its first file: "acd" means three clusters.
 */
const letters = ({ clusters }: ClusterPage) => clusters.map(({ tracks }) => tracks[0]?.metadata.fileName?.[0]).join('');

it('goes through all clusters page by page, the surest first', async () => {
  const pages: string[] = [];
  let cursor: string | undefined;
  do {
    const page = await library.ask('duplicates:groups-get', { limit: 3, cursor });
    expect(page).toMatchObject({ total: 7, page: { limit: 3 }, hasMore: page.nextCursor !== null });
    pages.push(letters(page));
    // The last page has null as its cursor, which ends the loop. Seven clusters at three a page
    // give 3, 3 and 1.
    cursor = page.nextCursor ?? undefined;
  } while (cursor);
  expect(pages).toEqual(['acd', 'efg', 'b']);
});

// Case and accents do not matter, so ETE finds "Été". The signs % and _ are plain characters here,
// not wildcards: only "100%" has the first and no title has the second. Genre and search must both
// fit.
it.each<[ClusterFilters, string, number]>([
  [{ search: 'ETE' }, 'a', 1],
  [{ search: '%' }, 'a', 1],
  [{ search: '_' }, '', 0],
  [{ genre: 'House' }, 'a', 1],
  [{ genre: 'House', search: 'signs' }, '', 0],
  [{ minTrackCount: 3 }, 'a', 1],
  [{ status: 'hidden' }, '', 0],
])('finds what is meant by %o', async (filters, expected, total) => {
  const page = await library.ask('duplicates:groups-get', { filters });
  expect([letters(page), page.total]).toEqual([expected, total]);
});

// The cues put a1 first despite its low bitrate. Its size is the 6 bytes on the drive, not the 30
// given with its tags.
it('tells of each file what a user chooses by, and puts the best one first', async () => {
  const [cluster] = (await library.ask('duplicates:groups-get', { limit: 1 })).clusters;
  expect(cluster).toMatchObject({ trackCount: 3, confidence: 'high', audioMatchCount: 0, metadataOnlyCount: 3 });
  expect(cluster?.tracks.map(({ metadata }) => metadata.fileName)).toEqual(['a1.mp3', 'a2.mp3', 'a3.mp3']);
  expect(cluster?.tracks[0]).toMatchObject({
    path: library.pathOf('a1.mp3'),
    trackId: 1,
    metadata: {
      artist: 'Blue Canal',
      genre: ['Deep House|Soul'],
      fileSize: 'a1.mp3'.length,
      lastModified: expect.stringMatching(/Z$/),
      cueCount: 2,
      loopCount: 0,
      djAppsData: [
        { djAppSlug: 'serato', cueCount: 2, crateCount: 0 },
        { djAppSlug: 'virtualdj', cueCount: 0, crateCount: 1, crates: [{ cratePath: 'Warm-up' }] },
      ],
    },
  });
});

it('counts the clusters of each genre', async () => {
  // The search narrows the counts by status and genre to one cluster, while the confidence counts
  // still cover all seven. The tag "Deep House|Soul" counts as two genres.
  expect(await library.ask('duplicates:groups-filter-metadata', { search: 'été' })).toEqual({
    statusCounts: { pending: 1, hidden: 0 },
    confidenceCounts: { high: 7 },
    genres: [
      { genre: 'Deep House', count: 1 },
      { genre: 'Soul', count: 1 },
    ],
    totalCount: 1,
    reclaimableBytes: { pending: 20 },
  });
  // A genre also counts the clusters of genres that contain its name: "house" gets 1 and 2 from
  // "Deep House" and 2 and 3 of its own. Cluster 2 counts once, which makes 3.
  const tagged = [
    { genre: 'Deep House, Soul', clusterIds: [1, 2] },
    { genre: 'house', clusterIds: [2, 3] },
  ];
  expect(countGenres(tagged)).toEqual([
    { genre: 'Deep House', count: 2 },
    { genre: 'house', count: 3 },
    { genre: 'Soul', count: 2 },
  ]);
});

it('names a file by the tags that it has now', async () => {
  // Changes the library without a new scan, so the stored pairs still say "Song c" and the view
  // has to take the title from the tags.
  library.db.run(`UPDATE tracks SET tags = json_set(tags, '$.title', 'Song C') WHERE filePath LIKE '%c1.mp3'`);
  const { clusters } = await library.ask('duplicates:groups-get', { filters: { search: 'song c' } });
  expect(clusters[0]?.tracks.map(({ metadata }) => metadata.title).sort()).toEqual(['Song C', 'Song c']);
});
