/*
 * Runs the built scripts in the view of a test pool, against small pages written for each case.
 * Each test starts from a freshly loaded page, fills its body through `show`, runs a script, and
 * compares its answer with the list of events that the page has noted. The view is shared, so the
 * tests rely on that reload to get rid of what earlier ones left behind.
 */
import { afterAll, beforeAll, beforeEach, describe, expect, it } from 'vitest';
import type { PoolRecipe } from '../../../common/dj-pool-recipes';
import type { SiteView } from '../../../platform/shell-sites';
import { buildPlaceholderRecipe } from '../catalogue/pool-recipes';
import { openTestPool, type TestPool } from '../testing';
import {
  buildClickScript,
  buildExtractScript,
  buildNativeFormSubmitScript,
  buildPollScript,
  buildStopScript,
  buildSubmitScript,
  type ExtractedRow,
} from './page-scripts';

let pool: TestPool;
let view: SiteView;
/**
 * The pages below are written to fit its selectors. Tests change single fields by spreading over
 * it.
 */
const recipe = buildPlaceholderRecipe('https://pool.test/');

beforeAll(async () => {
  pool = await openTestPool();
  ({ view } = pool.session);
});
afterAll(() => pool.close());
// A new document also drops the listeners, the `done` list and the replaced `submit` of the test
// before.
beforeEach(() => view.load(`${pool.server.address()}account`));

/** Shows a page that notes what is done to it. */
async function show(html: string): Promise<void> {
  // The listeners sit on the body, which survives a change of its content, so after a second call
  // in one test each event would be noted twice. `preventDefault` keeps clicks and forms from
  // leaving the page. A form's own `submit()` fires no event, so it is replaced by one that notes
  // "sent".
  await view.runScript(`
    document.body.innerHTML = ${JSON.stringify(html)};
    globalThis.done = [];
    for (const name of ['submit', 'click', 'input']) {
      document.body.addEventListener(name, (event) => {
        if (name !== 'input') event.preventDefault();
        done.push(name + ' ' + (event.target.id || event.target.name));
      });
    }
    HTMLFormElement.prototype.submit = function () { done.push('sent ' + this.id); };`);
}
const done = () => view.runScript('done');

describe('a search that is typed into a page', () => {
  const box = '<input type="search" name="q">';

  // "submit" means that the form was asked with `requestSubmit`, "sent" that it went off directly.
  // In the third row the search for a button climbs from the field: its own div has none, the next
  // one has `near`, so `far` is never reached. In the last row there is neither form nor button,
  // so only the key events are left, and those are not noted.
  it.each<[string, string, Partial<PoolRecipe>, string[]]>([
    ['Enter', `<form id="form">${box}</form>`, {}, ['input q', 'submit form']],
    ['the form', `<form id="form">${box}</form>`, { searchSubmitStrategy: 'submit-form' }, ['input q', 'sent form']],
    [
      'the nearest button',
      `<button id="far">Buy</button><div><div><div>${box}</div><a id="link"></a><button id="near"></button></div></div>`,
      { searchSubmitStrategy: 'click-button', searchSubmitButtonSelector: undefined },
      ['input q', 'click near'],
    ],
    ['Enter alone', box, { searchSubmitStrategy: 'submit-form', searchSubmitButtonSelector: '#none' }, ['input q']],
  ])('is sent off with %s', async (_way, html, changes, expected) => {
    await show(html);
    // Quotes, a backslash and a line break would each break a script into which the text was put
    // unescaped.
    const text = `it's "a" \\ \n b`;
    expect(await view.runScript(buildSubmitScript({ ...recipe, ...changes }, text))).toBe(true);
    expect(await done()).toEqual(expected);
    // A field of one line drops line breaks from its value, so the text comes back without its
    // own.
    expect(await view.runScript('document.querySelector("input").value')).toBe(text.replace('\n', ''));
  });

  it('tells that there is no field for it, and lets the browser send a form', async () => {
    // The field lacks what the recipe's selector asks for, but the form is found by its own
    // selector. So the first script gives up, while the second sends the form without typing
    // anything.
    await show('<form id="form" role="search"><input></form>');
    expect(await view.runScript(buildSubmitScript(recipe, 'song'))).toBe(false);
    expect(await view.runScript(buildNativeFormSubmitScript(recipe, 'song'))).toBe(true);
    expect(await done()).toEqual(['sent form']);
  });
});

describe('the results of a page', () => {
  // The spaces around the artist are there to be trimmed.
  const row = (cells: string) =>
    `<li class="track"><b class="artist"> Band </b><i class="title">Song</i><img data-x="77">${cells}</li>`;
  const rowsOf = async (html: string, changes: Partial<PoolRecipe> = {}) => {
    await show(html);
    return (await view.runScript(buildExtractScript({ ...recipe, ...changes }))) as ExtractedRow[];
  };
  // Keeps only the versions that can be downloaded, one list for each row.
  const labels = (rows: ExtractedRow[]) =>
    rows.map(({ cells }) => cells.filter(({ downloadable }) => downloadable).map(({ label }) => label));

  it('are read with the names and the versions that stand there', async () => {
    const link = '<a class="variant-label c1 x" href="/1">V1</a>';
    const block = '<span class="variant-label c2">V2</span>';
    const rows = await rowsOf(row(link + block) + row(block) + row(''), {
      variantTagMap: { c1: 'Clean', V1: 'Short', c2: 'Dirty' },
      previewSelector: 'img',
      previewUrlAttribute: 'data-x',
    });
    expect(rows[0]).toMatchObject({ rowIndex: 0, artist: 'Band', title: 'Song', previewRaw: '77' });
    // In the first row `V1` is translated by its text and `c1` by its class, which gives "Short
    // Clean"; the plain span is left out because the link beside it can be downloaded. In the
    // second row nothing looks like a download, so the span counts after all. The third has no
    // label and gets one unnamed version.
    expect(labels(rows)).toEqual([['Short Clean'], ['Dirty'], ['']]);
  });

  // From the closest tie to the loosest: the label is the link, lies in it, or holds it. Only in
  // the last case does the number decide, where index 1 picks the second link, `b`.
  it.each([
    [
      'its own link',
      '<em class="variant-label">New</em><a id="a" class="variant-label download" href="#">Clean</a>',
      1,
      'a',
    ],
    ['the link around it', '<a id="a" class="download"><em class="variant-label">Clean</em></a>', 0, 'a'],
    ['the link in it', '<p class="variant-label"><a class="download" id="a">Clean</a></p>', 0, 'a'],
    [
      'the link with its number',
      '<a class="download" id="a"></a><a class="download" id="b"></a><p class="variant-label">New</p><p class="variant-label">Clean</p>',
      1,
      'b',
    ],
  ])('give a version by %s', async (_way, html, cellIndex, clicked) => {
    await show(row(html));
    const chosen = { artist: 'Band', title: 'Song', variantLabel: 'Clean' };
    const click = (variant: typeof chosen) =>
      view.runScript(buildClickScript(recipe, { rowIndex: 0, cellIndex }, variant));
    // A title or label that differs from what the page shows must stop the click, and the empty
    // list below proves that nothing was pressed.
    expect(await click({ ...chosen, title: 'Another' })).toBe('changed');
    expect(await click({ ...chosen, variantLabel: 'Dirty' })).toBe('changed');
    expect(await done()).toEqual([]);
    expect(await click(chosen)).toBe('clicked');
    expect(await done()).toEqual([`click ${clicked}`]);
  });

  it('are waited for until none more comes, or nobody wants them any more', async () => {
    const poll = (waitMs: number, settleMs = 300) =>
      view.runScript(buildPollScript('li', { waitMs, intervalMs: 50, settleMs }));
    await show('');
    // The page is loaded and shows no row for 300 ms, well before the 2000 ms are over.
    expect(await poll(2000)).toBe('empty');
    // Here the time is up after 100 ms, before the 300 ms that "empty" needs.
    expect(await poll(100)).toBe('timeout');
    // Rows come closer together than the looks, which are 50 ms apart, so each look finds more
    // than the last. Only after the third row do two looks agree, and the count of 3 shows that
    // the script waited for it.
    await view.runScript(
      'for (const ms of [100, 140, 180]) setTimeout(() => document.body.append(document.createElement("li")), ms), 0',
    );
    expect(await poll(2000)).toBe('rows');
    expect(await view.runScript('document.querySelectorAll("li").length')).toBe(3);

    await show('');
    const start = Date.now();
    // Not awaited yet, because the stop must come while it is still waiting. With 20 seconds for
    // both limits, neither can end it within the 5 seconds allowed below.
    const waiting = poll(20_000, 20_000);
    await view.runScript(buildStopScript());
    // A stopped script answers as if its time were up: no rows on a loaded page.
    expect(await waiting).toBe('timeout');
    expect(Date.now() - start).toBeLessThan(5000);
  });
});
