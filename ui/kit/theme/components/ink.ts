import type { Theme } from '@mui/material/styles';
import type { Family } from '../palette';

/** A family's shade that reads well as text on the page: in the dark scheme that is the next lighter one. */
export function ink(theme: Theme, family: Family): string {
  return theme.palette.mode === 'dark' ? theme.palette[family].dark : theme.palette[family].main;
}
