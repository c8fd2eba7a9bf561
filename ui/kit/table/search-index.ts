import { toSearchText } from '../../../common/search-text';
import { SEARCH_HELPER_ID, type TableColumn } from './columns';

/** What the search looks through: the text of the search column, else the values of all columns. */
export function searchTextOf<Item>(columns: readonly TableColumn<Item>[]): (item: Item) => string {
  const helper = columns.find(({ id }) => id === SEARCH_HELPER_ID);
  const values = (helper ? [helper] : columns).flatMap(({ value }) => value ?? []);
  return (item) => values.map((value) => value(item) ?? '').join('\t');
}

/** The texts of all rows as one, which a search runs through many times faster than through a hundred thousand. */
export class SearchIndex<Item> {
  readonly #items: readonly Item[];
  readonly #textOf: (item: Item) => string;
  #texts: string[] = [];
  #joined: string | undefined;
  #starts = new Uint32Array();

  constructor(items: readonly Item[], textOf: (item: Item) => string) {
    this.#items = items;
    this.#textOf = textOf;
  }

  /** Reads the next rows ahead of the first search. False when there are none left. */
  prepare(count: number): boolean {
    const next = this.#joined === undefined ? this.#items.slice(this.#texts.length, this.#texts.length + count) : [];
    for (const item of next) this.#texts.push(toSearchText(this.#textOf(item)));
    return next.length > 0;
  }

  /** Marks each row that holds all the words with a 1. */
  find(words: readonly string[]): Uint8Array {
    const rows = new Uint8Array(this.#items.length).fill(1);
    for (const word of words) {
      const found = this.#findWord(toSearchText(word));
      for (let row = 0; row < rows.length; row++) if (found[row] === 0) rows[row] = 0;
    }
    return rows;
  }

  #findWord(word: string): Uint8Array {
    const text = this.#join();
    const rows = new Uint8Array(this.#items.length);
    let row = 0;
    for (let at = text.indexOf(word); at !== -1 && row < rows.length; at = text.indexOf(word, this.#starts[row])) {
      while (Number(this.#starts[row + 1]) <= at) row++;
      rows[row++] = 1;
    }
    return rows;
  }

  #join(): string {
    if (this.#joined !== undefined) return this.#joined;
    this.prepare(this.#items.length);
    this.#starts = new Uint32Array(this.#items.length + 1);
    for (const [row, text] of this.#texts.entries())
      this.#starts[row + 1] = Number(this.#starts[row]) + text.length + 1;
    this.#joined = this.#texts.join('\n');
    this.#texts = [];
    return this.#joined;
  }
}
