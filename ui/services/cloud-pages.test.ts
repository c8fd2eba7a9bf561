/*
 * Checks where reading a paged list stops and how a broken read resumes. The table feeds scripted
 * pages to `readWholeList` through a counting mock and compares the merged entries as well as the
 * number of requests, so stopping a page too early or too late fails. The last test breaks a read
 * halfway through `readPages` and goes on from the pages already held.
 */
import { expect, test, vi } from 'vitest';
import { type CloudPage, itemsOf, type PagePlace, readPages, readWholeList } from './cloud-pages';

const songs = (...ids: number[]) => ids.map((id) => ({ id }));
type Page = CloudPage<{ id: number }>;

test.each<[ends: string, pages: Page[], read: number, ids: number[]]>([
  [
    'when the service says so',
    [
      { items: songs(1, 2), isLast: false },
      { items: songs(3), isLast: true },
    ],
    2,
    [1, 2, 3],
  ],
  ['at an empty page', [{ items: songs(1, 2) }, { items: songs(3) }, { items: [] }], 3, [1, 2, 3]],
  [
    'when two pages in a row bring nothing new, not after one',
    [{ items: songs(1, 2) }, { items: songs(1, 2) }, { items: songs(2, 3) }, { items: songs(1) }, { items: songs(2) }],
    5,
    [1, 2, 3],
  ],
  [
    'after ten pages of entries that were taken back, not after two',
    [{ items: [], gaps: 50 }, { items: [], gaps: 50 }, { items: songs(1) }, ...Array(12).fill({ items: [], gaps: 50 })],
    13,
    [1],
  ],
])('a list ends %s', async (_ends, pages, read, ids) => {
  // Beyond the scripted pages the mock answers with a new id, such as 600 for page 6, so a reader
  // that missed the end would keep finding news.
  const readPage = vi.fn(async ({ page }: PagePlace) => pages[page - 1] ?? { items: songs(page * 100) });
  expect(await readWholeList(readPage)).toEqual(songs(...ids));
  expect(readPage).toHaveBeenCalledTimes(read);
});

test('a list whose page fails is taken up again where it broke off', async () => {
  const places: PagePlace[] = [];
  let isConnected = false;
  const readPage = async (place: PagePlace): Promise<Page> => {
    places.push(place);
    if (place.page === 2 && !isConnected) throw new Error('Failed to fetch');
    // Id 9 comes on both pages: the offset counts 4 entries after page 2, while `itemsOf` keeps 3.
    return place.page === 3 ? { items: [] } : { items: songs(place.page, 9), cursor: `after ${place.page}` };
  };
  let held: readonly Page[] = [];
  const read = async () => {
    // `held` changes only after a page has arrived, so the failure on page 2 leaves page 1 in it.
    for await (const pages of readPages(readPage, held)) held = pages;
  };
  await expect(read()).rejects.toThrow('Failed to fetch');
  isConnected = true;
  await read();
  expect(itemsOf(held)).toEqual(songs(1, 9, 2));
  expect(places.map(({ offset, cursor }) => [offset, cursor])).toEqual([
    [0, undefined],
    [2, 'after 1'],
    [2, 'after 1'],
    [4, 'after 2'],
  ]);
});
