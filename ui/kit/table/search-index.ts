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
  rows: Uint32Array;
  text: string;
  /** Where the text of each row begins, and at last where the next would. */
  starts: Uint32Array;
}

function toBlock(texts: ReadonlyMap<number, string>): Block {
  const starts = new Uint32Array(texts.size + 1);
  let place = 0;
  for (const text of texts.values()) starts[++place] = Number(starts[place - 1]) + text.length + 1;
  return { rows: Uint32Array.from(texts.keys()), text: [...texts.values()].join('\n'), starts };
}

/** One letter beyond Latin, and the browser keeps the whole text in twice the memory. */
const WIDE_LETTER = /[\u0100-\uffff]/;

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
    const items = this.#items.slice(this.#rowCount, this.#rowCount + count);
    if (items.length === 0) return false;
    const narrow = new Map<number, string>();
    const wide = new Map<number, string>();
    for (const item of items) {
      const text = toSearchText(this.#textOf(item));
      (WIDE_LETTER.test(text) ? wide : narrow).set(this.#rowCount++, text);
    }
    this.#blocks.push(toBlock(narrow), toBlock(wide));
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
    const found = new Uint8Array(this.#items.length);
    for (const { rows, text, starts } of this.#blocks) {
      let place = 0;
      for (let at = text.indexOf(word); at !== -1 && place < rows.length; at = text.indexOf(word, starts[place])) {
        while (Number(starts[place + 1]) <= at) place++;
        found[Number(rows[place++])] = 1;
      }
    }
    return found;
  }
}
