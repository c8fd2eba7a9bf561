import type { Theme } from '@mui/material/styles';
import useMediaQuery from '@mui/material/useMediaQuery';

/** Wide enough for the sidebar to stand beside the page; in a narrower window it slides over it. */
export function useIsLargeWindow(): boolean {
  return useMediaQuery((theme: Theme) => theme.breakpoints.up('lg'));
}
