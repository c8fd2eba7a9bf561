import type { MouseEvent } from 'react';

/** Gives the cell under the pointer its whole text as a tooltip, where it shows only a part. */
export function tellCutText({ target }: MouseEvent): void {
  const cell = (target as Element).closest<HTMLElement>('td, .label > span');
  if (!cell) return;
  if (cell.scrollWidth > cell.clientWidth) cell.title = cell.textContent.trim();
  else cell.removeAttribute('title');
}
