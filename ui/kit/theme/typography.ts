/*
 * Supplies the text sizes, weights and line heights that `buildTheme` passes to `createTheme`.
 * Sizes are in rem on a base of 16, so 0.875rem is 14px and 2.375rem is 38px.
 */
import type { ThemeOptions } from '@mui/material/styles';

/**
 * Without a `fontFamily` the key is left out altogether, so MUI's default font stays. Buttons are
 * capitalised in place of MUI's upper case.
 */
export function buildTypography(fontFamily: string | undefined): ThemeOptions['typography'] {
  return {
    htmlFontSize: 16,
    ...(fontFamily && { fontFamily }),
    fontWeightLight: 300,
    fontWeightRegular: 400,
    fontWeightMedium: 500,
    fontWeightBold: 600,
    h1: { fontWeight: 600, fontSize: '2.375rem', lineHeight: 1.21 },
    h2: { fontWeight: 600, fontSize: '1.875rem', lineHeight: 1.27 },
    h3: { fontWeight: 600, fontSize: '1.5rem', lineHeight: 1.33 },
    h4: { fontWeight: 600, fontSize: '1.25rem', lineHeight: 1.4 },
    h5: { fontWeight: 600, fontSize: '1rem', lineHeight: 1.5 },
    h6: { fontWeight: 400, fontSize: '0.875rem', lineHeight: 1.57 },
    subtitle1: { fontWeight: 600, fontSize: '0.875rem', lineHeight: 1.57 },
    subtitle2: { fontWeight: 500, fontSize: '0.75rem', lineHeight: 1.66 },
    body1: { fontSize: '0.875rem', lineHeight: 1.57 },
    body2: { fontSize: '0.75rem', lineHeight: 1.66 },
    caption: { fontWeight: 400, fontSize: '0.75rem', lineHeight: 1.66 },
    overline: { lineHeight: 1.66 },
    button: { textTransform: 'capitalize' },
  };
}
