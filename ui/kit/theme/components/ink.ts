import type { Theme } from '@mui/material/styles';
import type { Family } from '../palette';

/** A family's shade that reads well as text on the page. Only the accents of the light scheme do so as they are. */
export function ink(theme: Theme, family: Family): string {
  const isReadable = theme.palette.mode === 'light' && (family === 'primary' || family === 'secondary');
  return isReadable ? theme.palette[family].main : theme.palette[family].dark;
}
