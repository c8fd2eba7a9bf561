import type { PoolRecipe } from '../../../common/dj-pool-recipes';
import type { VariantText } from '../../../common/dj-pools';

/**
 * What runs in the pages of record pools. These are texts, with their values as JSON: the bundler would rename what a
 * function calls. A page tells what stands in it. It never gets to decide on an address.
 */

/** A row of results as its page shows it. */
export interface ExtractedRow {
  rowIndex: number;
  artist: string;
  title: string;
  cells: { cellIndex: number; label: string; downloadable: boolean }[];
  /** The reference to a preview. */
  previewRaw: string | null;
}

/** By which a page is told from the next one, and its results from new ones. */
export interface PageLook {
  document: number;
  rows: string;
}

export type PollAnswer = 'rows' | 'empty' | 'timeout' | 'loading';
export type ClickAnswer = 'clicked' | 'changed' | 'no trigger';

type SearchBox = Pick<
  PoolRecipe,
  'searchInputSelector' | 'searchSubmitStrategy' | 'searchSubmitButtonSelector' | 'searchFormSelector'
>;

/** No site shows as much. One that does anyway must not fill the library's memory. */
const MOST_ROWS = 1000;
const MOST_CELLS = 100;
const LONGEST_TEXT = 1000;
const LONGEST_LOOK = 1_000_000;

const json = (value: unknown) => JSON.stringify(value ?? null);
const first = (selector: string | undefined) => (selector ? `document.querySelector(${json(selector)})` : 'null');

/** Pages that draw their fields themselves notice only what the browser's own way of setting a value does. */
const fill = (query: string) => `
  const setValue = Object.getOwnPropertyDescriptor(Object.getPrototypeOf(input), 'value')?.set;
  if (setValue) setValue.call(input, ${json(query)});
  else input.value = ${json(query)};
  for (const name of ['input', 'change']) {
    try { input.dispatchEvent(new Event(name, { bubbles: true })); } catch {}
  }`;

/** Types a text into the site's search and sends it off. Yields false when there is no such field. */
export function buildSubmitScript(box: SearchBox, query: string): string {
  const { searchInputSelector, searchSubmitStrategy, searchSubmitButtonSelector, searchFormSelector } = box;
  return `(() => {
  try {
    const input = ${first(searchInputSelector)};
    if (!input) return false;
    ${fill(query)}
    const form = ${first(searchFormSelector)} ?? input.closest('form');
    const nearbyButton = () => {
      const buttons = ['button[type="submit" i]', 'input[type="submit" i]', '[aria-label*="search" i]',
        '[class*="search" i]', 'button', '[role="button"]'];
      let place = input.parentElement;
      for (let level = 0; place && level < 3; level += 1, place = place.parentElement) {
        for (const selector of buttons) {
          const button = place.querySelector(selector);
          if (button && button !== input && typeof button.click === 'function') return button;
        }
      }
      return null;
    };
    const findButton = () => ${first(searchSubmitButtonSelector)} ?? nearbyButton();
    const strategy = ${json(searchSubmitStrategy)};
    if (strategy === 'submit-form' && form) {
      HTMLFormElement.prototype.submit.call(form);
      return true;
    }
    const button = strategy === 'click-button' ? findButton() : null;
    if (button) {
      button.click();
      return true;
    }
    const enter = { key: 'Enter', code: 'Enter', keyCode: 13, which: 13, bubbles: true, cancelable: true };
    for (const name of ['keydown', 'keypress', 'keyup']) input.dispatchEvent(new KeyboardEvent(name, enter));
    if (form) form.requestSubmit();
    else findButton()?.click();
    return true;
  } catch {
    return false;
  }
})()`;
}

/** For pages whose own code swallows the search: the browser sends the form off. */
export function buildNativeFormSubmitScript(box: SearchBox, query: string): string {
  const { searchInputSelector, searchFormSelector } = box;
  return `(() => {
  try {
    const input = ${first(searchInputSelector)};
    if (input) {
      ${fill(query)}
    }
    const form = ${searchFormSelector ? first(searchFormSelector) : "input?.closest('form')"};
    if (!form) return false;
    HTMLFormElement.prototype.submit.call(form);
    return true;
  } catch {
    return false;
  }
})()`;
}

export function buildLookScript(resultRowSelector: string): string {
  return `({
  document: (globalThis.__harbenlowDocument ??= Math.random()),
  rows: [...document.querySelectorAll(${json(resultRowSelector)})].slice(0, ${MOST_ROWS})
    .map((row) => row.textContent).join('\\n').slice(0, ${LONGEST_LOOK}),
})`;
}

/** Where a waiting script looks whether it is still wanted. */
const RUNNING_SEARCH = 'globalThis.__harbenlowSearch';

interface Patience {
  waitMs: number;
  intervalMs: number;
  /** How long a page that has loaded may show no row. */
  settleMs: number;
}

/**
 * Waits until there are rows and no more come. "empty": the page has loaded, and no row has come for a while; "loading":
 * it was not even loaded when the time was up. The next search of the page ends it, and so does `buildStopScript`.
 */
export function buildPollScript(resultRowSelector: string, { waitMs, intervalMs, settleMs }: Patience): string {
  return `(async () => {
  const search = ${RUNNING_SEARCH} = {};
  const end = Date.now() + ${waitMs};
  let emptySince;
  let rowCount = 0;
  while (Date.now() < end && ${RUNNING_SEARCH} === search) {
    const count = document.querySelectorAll(${json(resultRowSelector)}).length;
    if (count > 0 && count === rowCount) return 'rows';
    rowCount = count;
    if (document.readyState === 'complete' && count === 0) emptySince ??= Date.now();
    else emptySince = undefined;
    if (emptySince !== undefined && Date.now() - emptySince >= ${settleMs}) return 'empty';
    await new Promise((resolve) => setTimeout(resolve, ${intervalMs}));
  }
  return rowCount > 0 ? 'rows' : document.readyState === 'complete' ? 'timeout' : 'loading';
})()`;
}

export const buildStopScript = () => `${RUNNING_SEARCH} = undefined`;

type RowSelectors = Pick<
  PoolRecipe,
  | 'resultRowSelector'
  | 'variantLabelSelector'
  | 'artistSelector'
  | 'titleSelector'
  | 'variantTagMap'
  | 'previewSelector'
  | 'previewUrlAttribute'
>;

/** How a row is read: one way for the list and for the click, so that both see the same. */
function readingRows(recipe: RowSelectors): string {
  const { variantLabelSelector, artistSelector, titleSelector, variantTagMap, previewSelector, previewUrlAttribute } =
    recipe;
  const previews = previewSelector && previewUrlAttribute;
  return `
  const tags = new Map(Object.entries(${json(variantTagMap ?? {})}));
  const all = (row, selector) => (selector ? [...row.querySelectorAll(selector)] : []);
  const textOf = (element) => (element?.textContent ?? '').trim().slice(0, ${LONGEST_TEXT});
  const labelsOf = (row) => all(row, ${json(variantLabelSelector)}).slice(0, ${MOST_CELLS});
  const labelOf = (cell) => {
    const marks = [textOf(cell), ...cell.classList];
    return [...new Set(marks.filter((mark) => tags.has(mark)).map((mark) => tags.get(mark)))].join(' ') || textOf(cell);
  };
  const canDownload = (cell) =>
    (cell.tagName === 'A' && !!cell.getAttribute('href')) || ['BUTTON', 'INPUT'].includes(cell.tagName) || !!cell.onclick;
  const readRow = (row, rowIndex) => {
    const cells = labelsOf(row).map((cell, cellIndex) => ({
      cellIndex,
      label: labelOf(cell),
      downloadable: canDownload(cell),
    }));
    if (cells.length === 0) cells.push({ cellIndex: 0, label: '', downloadable: true });
    if (!cells.some((cell) => cell.downloadable)) for (const cell of cells) cell.downloadable = true;
    return {
      rowIndex,
      artist: textOf(all(row, ${json(artistSelector)})[0]),
      title: textOf(all(row, ${json(titleSelector)})[0]),
      cells,
      previewRaw: ${previews ? `all(row, ${json(previewSelector)})[0]?.getAttribute(${json(previewUrlAttribute)}) ?? null` : 'null'},
    };
  };
  const rows = [...document.querySelectorAll(${json(recipe.resultRowSelector)})].slice(0, ${MOST_ROWS});`;
}

/** Yields the results as a list of `ExtractedRow`. */
export function buildExtractScript(recipe: RowSelectors): string {
  return `(() => {
  try {
    ${readingRows(recipe)}
    return rows.map(readRow);
  } catch {
    return [];
  }
})()`;
}

/**
 * Clicks the download of one version, but only when the page still shows in that place what the user has chosen. The
 * link that the label is, or that belongs to it, comes before the one that merely has the same number.
 */
export function buildClickScript(
  recipe: RowSelectors & Pick<PoolRecipe, 'downloadTriggerSelector'>,
  { rowIndex, cellIndex }: { rowIndex: number; cellIndex: number },
  { artist, title, variantLabel }: VariantText,
): string {
  return `(() => {
  try {
    ${readingRows(recipe)}
    const row = rows[${Math.max(0, Math.floor(rowIndex))}];
    if (!row) return 'changed';
    const cellIndex = ${Math.max(0, Math.floor(cellIndex))};
    const shown = readRow(row, 0);
    const texts = [shown.artist, shown.title, shown.cells[cellIndex]?.label];
    if (JSON.stringify(texts) !== ${json(json([artist, title, variantLabel]))}) return 'changed';
    const label = labelsOf(row)[cellIndex];
    const triggers = all(row, ${json(recipe.downloadTriggerSelector)});
    const isAround = (trigger) => trigger.contains(label) && labelsOf(row).every((other) => other === label || !trigger.contains(other));
    const own = label && (triggers.find((trigger) => label.contains(trigger)) ?? triggers.find(isAround));
    const trigger = own ?? triggers[cellIndex] ?? triggers[0];
    if (!trigger) return 'no trigger';
    trigger.click();
    return 'clicked';
  } catch {
    return 'no trigger';
  }
})()`;
}
