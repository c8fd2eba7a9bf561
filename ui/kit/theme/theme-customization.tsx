/*
 * Assembles the MUI theme from the app's settings and provides it to the React tree. `buildTheme`
 * runs in a fixed order: palette, `createTheme`, shadows, component styles, then default texts,
 * since the later steps read what the earlier ones put on the theme. `ThemeCustomization` takes
 * the settings from the app config, builds the theme and wraps its children in it.
 */
import CssBaseline from '@mui/material/CssBaseline';
import { frFR } from '@mui/material/locale';
import {
  createTheme,
  type SimplePaletteColorOptions,
  StyledEngineProvider,
  type Theme,
  ThemeProvider,
} from '@mui/material/styles';
import { type ReactNode, useMemo } from 'react';
import { type AppConfig, useAppConfig } from '../../config/app-config';
import { HEADER_HEIGHT } from '../../config/layout-sizes';
import { actionStyles } from './components/actions';
import { inputStyles } from './components/inputs';
import { surfaceStyles } from './components/surfaces';
import { buildPalette } from './palette';
import { buildShadows } from './shadows';
import { buildTypography } from './typography';

type Look = Pick<Partial<AppConfig>, 'mode' | 'presetColor' | 'fontFamily' | 'themeDirection' | 'i18n'>;

/** The page's own theme also publishes its colours as style variables; a theme for a part of the page must not. */
export function buildTheme(
  { mode = 'light', presetColor, fontFamily, themeDirection = 'ltr', i18n }: Look,
  { cssVariables = true } = {},
): Theme {
  const palette = buildPalette(mode, presetColor);
  const theme = createTheme({
    cssVariables,
    ...(cssVariables && { defaultColorScheme: mode }),
    direction: themeDirection,
    breakpoints: { values: { xs: 0, sm: 768, md: 1024, lg: 1266, xl: 1440 } },
    mixins: { toolbar: { maxHeight: HEADER_HEIGHT, padding: '8px 0' } },
    shape: { borderRadius: 8 },
    palette,
    focusVisible: { outlineColor: (palette.primary as SimplePaletteColorOptions).dark },
    typography: buildTypography(fontFamily),
  });
  // Needs the palette as `createTheme` has completed it, and must come before the styles, because
  // `surfaceStyles` reads `customShadows`.
  theme.customShadows = buildShadows(theme.palette);
  theme.components = { ...actionStyles(theme), ...inputStyles(theme), ...surfaceStyles(theme) };
  if (i18n === 'fr') addTexts(theme.components, frFR.components);
  // Whoever shows more than that something goes on names the sign themselves.
  const busy = { defaultProps: { 'aria-label': i18n === 'fr' ? 'Chargement' : 'Loading' } };
  // Texts already present win, so this fills in a label where none is set.
  addTexts(theme.components, { MuiCircularProgress: busy, MuiLinearProgress: busy });
  return theme;
}

type Parts = Record<string, { defaultProps?: object } | undefined>;

/** The components bring a few texts of their own, such as "No options". */
function addTexts(components: object, texts: object = {}): void {
  const parts = components as Parts;
  for (const [name, text] of Object.entries(texts as Parts)) {
    const own = parts[name];
    // Merges one level deeper than a spread of the whole entry would: `MuiLinearProgress` gains
    // its label and keeps its height of 6. The component's own default props come last and win.
    parts[name] = { ...own, defaultProps: { ...text?.defaultProps, ...own?.defaultProps } };
  }
}

export function ThemeCustomization({ children }: { children: ReactNode }) {
  const { mode, presetColor, fontFamily, themeDirection, i18n } = useAppConfig();
  // Depends on the five values rather than the config object, so a change to another setting does
  // not build a new theme.
  const theme = useMemo(
    () => buildTheme({ mode, presetColor, fontFamily, themeDirection, i18n }),
    [mode, presetColor, fontFamily, themeDirection, i18n],
  );

  // `injectFirst` puts MUI's styles ahead in the head, so that the app's own rules win at equal
  // weight. `enableColorScheme` sets the page's `color-scheme`, which the `light-dark()` of
  // `readableColor` goes by.
  return (
    <StyledEngineProvider injectFirst>
      <ThemeProvider theme={theme}>
        <CssBaseline enableColorScheme />
        {children}
      </ThemeProvider>
    </StyledEngineProvider>
  );
}
