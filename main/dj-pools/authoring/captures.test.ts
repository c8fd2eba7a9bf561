/*
 * Checks three steps between a record pool's page and a recipe: shortening the page, judging the
 * songs that a test search found, and finding the row around a clicked element. They are called
 * directly with small made-up inputs, without a browser or a database. Most cases are tables of
 * input and expected result.
 */
import { describe, expect, it } from 'vitest';
import type { SerializedElement } from '../../../common/dj-pool-authoring';
import type { PoolSearchVariant } from '../../../common/dj-pool-recipes';
import { cleanCaptureHtml } from './capture-html';
import { computeFieldStats, evaluateResults } from './results-evaluation';
import { buildExemplarPacket } from './teach-recorder';

/**
 * Joins the texts made for 0, 1, 2 and so on: `times(3, String)` would give "012".
 */
const times = (count: number, make: (index: number) => string) =>
  Array.from({ length: count }, (_, i) => make(i)).join('');

describe('a page for the author of recipes', () => {
  // Of 40 rows 5 stay, so 35 are elided. Without a body the head is kept besides, which makes 6 of
  // 7. In the list, "song" and "new" are both found 30 times, and the name met first wins a tie.
  // The inner `div` shows that the end of the last row is found by counting depth: the first
  // closing tag would be too early.
  it.each([
    [
      'the first rows of a table',
      `<table><tbody>${times(40, (row) => `<tr><td>${row}</td></tr>`)}</tbody></table><footer>End</footer>`,
      `<table><tbody>${times(5, (row) => `<tr><td>${row}</td></tr>`)}<!-- elided 35 of 40 <tr> rows --></tbody></table><footer>End</footer>`,
    ],
    [
      'the head of a table without a body',
      `<table>${times(7, (row) => `<tr>${row}</tr>`)}</table>`,
      `<table>${times(6, (row) => `<tr>${row}</tr>`)}<!-- elided 1 of 7 <tr> rows --></table>`,
    ],
    [
      'the first elements of another list, whatever lies in them',
      `<ul>${times(30, (row) => `<div class="song new"><div>${row}</div></div>`)}</ul>`,
      `<ul>${times(5, (row) => `<div class="song new"><div>${row}</div></div>`)}<!-- elided 25 of 30 ".song" rows --></ul>`,
    ],
    [
      'neither scripts nor pictures nor secrets',
      '<style>a{}</style><SCRIPT>token</SCRIPT><img src="data:image/png;base64,AA"><input type="hidden" value="s3cr3t">',
      '<img src=""><input type="hidden" value="">',
    ],
  ])('holds %s', (_case, html, cleaned) => expect(cleanCaptureHtml(html)).toBe(cleaned));

  // Everything else in the application stands still meanwhile.
  it('is there at once, however long its list is', { timeout: 3000 }, () =>
    expect(cleanCaptureHtml(times(50_000, () => '<li class="song">Rain</li>'))).toContain('49995 of 50000'),
  );

  // The text has 1 + 2 + 2 = 5 bytes. A limit of 4 falls inside the last letter, so the cut moves
  // back to 3. The 5 is the number of sample rows, given only to reach the limit behind it.
  it('is cut at a limit, but not within a letter', () => expect(cleanCaptureHtml('aéé', 5, 4)).toBe('aé'));
});

/**
 * The cast hides that the other fields of a variant are missing, so the tested functions can't
 * count on them here.
 */
const rows = (...songs: [rowIndex: number, artist: string, title: string][]) =>
  songs.map(([rowIndex, artist, title]) => ({ rowIndex, artist, title }) as PoolSearchVariant);

describe('the songs of a test search', () => {
  // Versions of one song share a row index, so two songs with index 0 are still a single row. Two
  // titles in four rows pass, one in three does not. `toMatchObject` compares arrays in full, so a
  // further failed assertion, or another order, fails the case.
  it.each([
    ['two versions of each', rows([0, 'X', 'A'], [0, 'X', 'A'], [1, 'X', 'B'], [1, 'X', 'B']), 'verified', []],
    ['no artists', rows([0, ' ', 'A'], [1, '', 'B']), 'partial', ['artistFilledRatio']],
    ['one title for all', rows([0, 'X', 'A'], [1, 'X', 'A'], [2, 'X', 'A']), 'unverifiable', ['distinctTitleRatio']],
    ['half of the titles', rows([0, 'X', 'A'], [1, 'X', 'B'], [2, 'X', 'A'], [3, 'X', 'B']), 'verified', []],
    ['a single row', rows([0, 'X', 'A'], [0, 'X', 'B']), 'unverifiable', ['rowCount']],
    ['none', [], 'unverifiable', ['rowCount', 'titleFilledRatio', 'distinctTitleRatio']],
  ])('with %s: %#', (_case, songs, verdict, failedAssertions) =>
    expect(evaluateResults(computeFieldStats(songs))).toMatchObject({ verdict, failedAssertions }),
  );
});

describe('the row of a song that the user points at', () => {
  const element = (tagName: string, cssPath: string, attrs = {}) => ({ tagName, cssPath, attrs }) as SerializedElement;
  const row = 'body > table:nth-of-type(1) > tbody:nth-of-type(1) > tr:nth-of-type(3)';
  const link = `${row} > td:nth-of-type(2) > a:nth-of-type(1)`;

  // The cell is the nearest parent, yet the table row is expected. The relative path is what
  // remains of the link's path after the row's. With no parents, it is the last step of the
  // element's own path.
  it.each([
    [
      'is the table row',
      [element('td', `${row} > td:nth-of-type(2)`), element('tr', row)],
      row,
      'td:nth-of-type(2) > a:nth-of-type(1)',
    ],
    ['is the element itself when nothing is around it', [], link, 'a:nth-of-type(1)'],
  ])('%s', (_case, parents, cssPath, rowRelativeCssPath) => {
    const click = {
      target: element('a', link),
      parents,
      siblings: [],
      detectedVariantCells: [],
      clickedVariantCellIndex: -1,
    };
    expect(buildExemplarPacket(click)).toMatchObject({ candidateRow: { cssPath }, rowRelativeCssPath });
  });
});
