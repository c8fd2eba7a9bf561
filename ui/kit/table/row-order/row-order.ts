import type { TableItem } from '../columns';

type Ids<Item extends TableItem> = Item['id'][];

/**
 * The order of all rows with one of them dropped on another: below it when it was dragged downwards, else above. What a
 * filter hides keeps its place.
 */
export function droppedBeside<Item extends TableItem>(
  rows: readonly Item[],
  movedId: Item['id'],
  targetId: Item['id'],
  isDownwards: boolean,
): Ids<Item> {
  const others = rows.flatMap(({ id }) => (id === movedId ? [] : [id]));
  if (movedId !== targetId) others.splice(others.indexOf(targetId) + Number(isDownwards), 0, movedId);
  return movedId === targetId ? rows.map(({ id }) => id) : others;
}

/** The order with one row at another place, from 1. */
export function movedTo<Item extends TableItem>(rows: readonly Item[], movedId: Item['id'], place: number): Ids<Item> {
  const others = rows.flatMap(({ id }) => (id === movedId ? [] : [id]));
  others.splice(place - 1, 0, movedId);
  return others;
}
