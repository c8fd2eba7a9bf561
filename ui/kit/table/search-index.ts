import { toSearchText } from '../../../common/search-text';
import { SEARCH_HELPER_ID, type TableColumn } from './columns';

/** What the search looks through: the text of the search column, else the values of all columns. */
export function searchTextOf<Item>(columns: readonly TableColumn<Item>[]): (item: Item) => string {
  const helper = columns.find(({ id }) => id === SEARCH_HELPER_ID);
  const values = (helper ? [helper] : columns).flatMap(({ value }) => value ?? []);
  return (item) => values.map((value) => value(item) ?? '').join('\t');
}

/** Rows whose texts stand in one, which a search runs through many times faster than through thousands. */
interface Block {
  firstRow: number;
  text: string;
  /** Where the text of each row begins, and at last where the next would. */
  starts: Uint32Array;
}

/** The texts of all rows. */
export class SearchIndex<Item> {
  readonly #items: readonly Item[];
  readonly #textOf: (item: Item) => string;
  readonly #blocks: Block[] = [];
  #rowCount = 0;

  constructor(items: readonly Item[], textOf: (item: Item) => string) {
    this.#items = items;
    this.#textOf = textOf;
  }

  /** Reads the next rows ahead of the first search. False when there are none left. */
  prepare(count: number): boolean {
    const firstRow = this.#rowCount;
    const texts = this.#items.slice(firstRow, firstRow + count).map((item) => toSearchText(this.#textOf(item)));
    if (texts.length === 0) return false;
    const starts = new Uint32Array(texts.length + 1);
    for (const [row, text] of texts.entries()) starts[row + 1] = Number(starts[row]) + text.length + 1;
    this.#blocks.push({ firstRow, text: texts.join('\n'), starts });
    this.#rowCount += texts.length;
    return true;
  }

  /** Marks each row that holds all the words with a 1. */
  find(words: readonly string[]): Uint8Array {
    this.prepare(this.#items.length);
    const rows = new Uint8Array(this.#items.length).fill(1);
    for (const word of words) {
      const found = this.#findWord(toSearchText(word));
      for (let row = 0; row < rows.length; row++) if (found[row] === 0) rows[row] = 0;
    }
    return rows;
  }

  #findWord(word: string): Uint8Array {
    const rows = new Uint8Array(this.#items.length);
    for (const { firstRow, text, starts } of this.#blocks) {
      let row = 0;
      for (let at = text.indexOf(word); at !== -1 && row < starts.length - 1; at = text.indexOf(word, starts[row])) {
        while (Number(starts[row + 1]) <= at) row++;
        rows[firstRow + row++] = 1;
      }
    }
    return rows;
  }
}
