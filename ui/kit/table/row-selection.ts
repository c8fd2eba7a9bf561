/** Which rows are selected, by their id. Rows numbered from 0 may be held as bytes: half a million are copied at once. */
export type RowSelection = Record<string | number, boolean> | Uint8Array;

export function isRowSelected(selection: RowSelection, id: string | number): boolean {
  return Boolean((selection as Record<string | number, unknown>)[id]);
}

export function selectRows(selection: RowSelection, ids: (string | number)[], isSelected: boolean): RowSelection {
  if (!(selection instanceof Uint8Array)) {
    return { ...selection, ...Object.fromEntries(ids.map((id) => [id, isSelected])) };
  }
  const changed = selection.slice();
  for (const id of ids) changed[Number(id)] = Number(isSelected);
  return changed;
}
