import { SEARCH_HELPER_ID, type TableColumn } from './columns';

/** What the search compares of a row, lowered: the text of the search column, else every column's value. */
export function searchTextOf<Item>(columns: readonly TableColumn<Item>[]): (item: Item) => string {
  const helper = columns.find(({ id }) => id === SEARCH_HELPER_ID);
  const values = (helper ? [helper] : columns).flatMap(({ value }) => value ?? []);
  return (item) =>
    values
      .map((value) => value(item) ?? '')
      .join('\n')
      .toLowerCase();
}

/** True when a text holds the query, or, where words count singly, each of its words. */
export function matcher(query: string, wordWise: boolean): (searchText: string) => boolean {
  const whole = query.toLowerCase();
  const words = wordWise ? whole.split(' ') : [whole];
  if (words.length === 1) return (text) => text.includes(whole);
  return (text) => words.every((word) => text.includes(word));
}
