import { alpha, type Theme } from '@mui/material/styles';
import type { Family } from '../palette';

/** A family's shade that reads well as text on the page. Only the accent of the light scheme does so as it is. */
export function ink(theme: Theme, family: Family): string {
  const isReadable = theme.palette.mode === 'light' && family === 'primary';
  return isReadable ? theme.palette[family].main : theme.palette[family].dark;
}

/** For texts that step back but have to be read, such as labels. The palette's secondary colour is fainter. */
export function quietInk(theme: Theme): string {
  return alpha(theme.palette.text.primary, 0.7);
}
