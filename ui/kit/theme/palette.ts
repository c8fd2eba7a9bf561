/*
 * Builds the MUI palette for a mode and an optional colour preset. The preset yields ten-step
 * colour lists, from which named shades are picked by position, while the greys come from a fixed
 * table and also supply the secondary colour, texts, dividers and backgrounds. `buildTheme` hands
 * the result to `createTheme`; the style and shadow builders then read the finished palette. The
 * module declarations at the end teach MUI's types the added shades.
 */
import * as colors from '@ant-design/colors';
import { alpha, type PaletteOptions } from '@mui/material/styles';
import type { ThemeMode } from '../../config/app-config';

/**
 * The `Family` type, the text colours, the alert variants and the shadows derive from this list.
 * The pattern in `getShadow` spells the names out again, so a new family has to be added there
 * too.
 */
export const FAMILIES = ['primary', 'secondary', 'error', 'warning', 'info', 'success'] as const;
export type Family = (typeof FAMILIES)[number];

/**
 * The numbered steps run the opposite way in the dark table: 0 is the ground and 900 the strongest
 * contrast in both, white to black or black to white. Code can thus use one index for one role. Of
 * the A steps, just A50 and A800 differ.
 */
const GREYS = {
  light: {
    0: '#ffffff',
    50: '#fafafa',
    100: '#f5f5f5',
    200: '#f0f0f0',
    300: '#d9d9d9',
    400: '#bfbfbf',
    500: '#8c8c8c',
    600: '#595959',
    700: '#262626',
    800: '#141414',
    900: '#000000',
    A50: '#fafafb',
    A100: '#fafafa',
    A200: '#bfbfbf',
    A400: '#434343',
    A700: '#1f1f1f',
    A800: '#e6ebf1',
  },
  dark: {
    0: '#000000',
    50: '#141414',
    100: '#1e1e1e',
    200: '#595959',
    300: '#8c8c8c',
    400: '#bfbfbf',
    500: '#d9d9d9',
    600: '#f0f0f0',
    700: '#f5f5f5',
    800: '#fafafa',
    900: '#ffffff',
    A50: '#121212',
    A100: '#fafafa',
    A200: '#bfbfbf',
    A400: '#434343',
    A700: '#1f1f1f',
    A800: '#d3d8db',
  },
};

/** Ten steps, from the light tints to the strongest; in the dark scheme from dark to light. */
type Steps = string[];

interface Preset {
  primary: Steps;
  error: Steps;
  warning: Steps;
  info: Steps;
  success: Steps;
  /** Which five steps of a state's list become its lighter, light, main, dark and darker shade. */
  errorSteps?: number[];
}

/**
 * Indexes into a ten-step list for lighter, light, main, dark and darker. Step 5 is where
 * `generate` puts the given colour itself in a light list.
 */
const STATE_STEPS = [0, 3, 5, 7, 9];

/**
 * These presets change the primary colour and share one set of state colours. `theme1` is missing
 * because it is handled before the lookup.
 */
const PRESET_PRIMARY: Record<string, string> = {
  theme2: '#7265e6',
  theme3: '#068e44',
  theme4: '#3c64d0',
  theme5: '#f27013',
  theme6: '#2aa1af',
  theme7: '#00a854',
  theme8: '#009688',
};

function getPresetPalette(preset: string | undefined, mode: ThemeMode): Preset {
  const onDark = { theme: 'dark', backgroundColor: GREYS.dark[100] } as const;
  // A dark list is mixed into the background colour, so even its step 5 differs from `main`. That
  // is why `darkSteps` puts the given colour back at index 5.
  const steps = (main: string): Steps => colors.generate(main, mode === 'dark' ? onDark : undefined);
  /** The one preset that is dark in both schemes keeps its main colours as they stand. */
  const darkSteps = (main: string): Steps => colors.generate(main, onDark).with(5, main);

  if (preset === 'theme1') {
    return {
      primary: darkSteps('#4378b8'),
      error: darkSteps('#ff6b6b'),
      warning: darkSteps('#e8a93e'),
      info: darkSteps('#227083'),
      success: darkSteps('#5dbf88'),
    };
  }
  // A missing or unknown preset finds no entry and falls through to the ready-made lists below.
  const primary = PRESET_PRIMARY[preset ?? ''];
  if (primary) {
    return {
      primary: steps(primary),
      error: steps('#f04134'),
      warning: steps('#ffbf00'),
      info: steps('#00a2ae'),
      success: steps('#00a854'),
    };
  }
  const [blue, red, gold, cyan, green] =
    mode === 'dark'
      ? [colors.blueDark, colors.redDark, colors.goldDark, colors.cyanDark, colors.greenDark]
      : [colors.blue, colors.red, colors.gold, colors.cyan, colors.green];
  // Here the error colour sits one step lower than the other states: main is step 4 instead of 5,
  // and light is step 2 instead of 3. The other returns leave `errorSteps` out, so `STATE_STEPS`
  // applies.
  return { primary: blue, error: red, warning: gold, info: cyan, success: green, errorSteps: [0, 2, 4, 7, 9] };
}

export function buildPalette(mode: ThemeMode, presetColor: string | undefined): PaletteOptions {
  // `theme1` takes the dark greys in both modes.
  const grey = GREYS[presetColor === 'theme1' ? 'dark' : mode];
  const preset = getPresetPalette(presetColor, mode);
  // Tells which greys are in use, not which mode: with `theme1` in light mode this is true while
  // the palette's `mode` stays 'light'.
  const dark = grey === GREYS.dark;

  const state = (steps: Steps, picked = STATE_STEPS, contrastText = '#fff') => {
    // The cast vouches for five shades. A list with fewer than ten steps would put undefined into
    // the palette without a type error.
    const [lighter, light, main, darkShade, darker] = picked.map((step) => steps[step]) as FiveShades;
    return { lighter, light, main, dark: darkShade, darker, contrastText };
  };
  // Names go by position, and the primary colour uses other steps than the states: dark is step 6
  // and darker step 8, against 7 and 9 there.
  const [lighter, p100, p200, light, p400, main, darkShade, p700, darker, p900] = preset.primary as TenShades;

  return {
    mode,
    common: { black: '#000', white: '#fff' },
    grey,
    primary: {
      lighter,
      100: p100,
      200: p200,
      light,
      400: p400,
      main,
      dark: darkShade,
      700: p700,
      darker,
      900: p900,
      contrastText: '#fff',
    },
    secondary: {
      lighter: grey[100],
      100: grey[100],
      200: grey[200],
      light: grey[300],
      400: grey[400],
      main: grey[500],
      600: grey[600],
      dark: grey[700],
      800: grey[800],
      darker: grey[900],
      A100: grey[0],
      A200: grey.A400,
      A300: grey.A700,
      contrastText: grey[0],
    },
    error: state(preset.error, preset.errorSteps),
    // White cannot be read on yellow and green, in neither scheme.
    warning: state(preset.warning, STATE_STEPS, GREYS.light[800]),
    info: state(preset.info),
    success: state(preset.success, STATE_STEPS, GREYS.light[800]),
    text: dark
      ? { primary: alpha(grey[900], 0.87), secondary: alpha(grey[900], 0.45), disabled: alpha(grey[900], 0.25) }
      : { primary: grey[700], secondary: grey[500], disabled: grey[400] },
    action: {
      active: alpha(grey[900], dark ? 0.75 : 0.54),
      disabled: grey[300],
      disabledBackground: dark ? alpha(grey[900], 0.12) : grey[200],
    },
    divider: dark ? alpha(grey[900], 0.05) : grey[200],
    background: { paper: dark ? grey[100] : grey[0], default: grey.A50 },
  };
}

type FiveShades = [string, string, string, string, string];
type TenShades = [...FiveShades, ...FiveShades];

/**
 * The numbered shades are optional because the state colours have none; primary and secondary fill
 * different ones.
 */
interface ExtraShades {
  lighter: string;
  darker: string;
  100?: string;
  200?: string;
  400?: string;
  600?: string;
  700?: string;
  800?: string;
  900?: string;
  A100?: string;
  A200?: string;
  A300?: string;
}

declare module '@mui/material/styles' {
  interface PaletteColor extends ExtraShades {}
  // Partial, because these are the options passed to `createTheme`, where plain colours without
  // the added shades must stay valid.
  interface SimplePaletteColorOptions extends Partial<ExtraShades> {}
  interface Color {
    0: string;
    A50: string;
    A800: string;
  }
}
