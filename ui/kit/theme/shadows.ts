/*
 * Derives the theme's named shadows from its palette and looks them up by name. `buildTheme`
 * stores the result of `buildShadows` on the theme, and `getShadow` reads it from there, so it
 * needs a theme that has been through that step.
 */
import { alpha, type Palette, type Theme } from '@mui/material/styles';
import { FAMILIES, type Family } from './palette';

type RingName = Family | 'grey';
type CustomShadows = Record<'button' | 'text' | 'z1' | RingName | `${RingName}Button`, string>;

export function buildShadows(palette: Palette): CustomShadows {
  const dark = palette.mode === 'dark';
  const ring = (color: string) => `0 0 0 2px ${alpha(color, 0.2)}`;
  const raised = (color: string) => `0 14px 12px ${alpha(color, 0.2)}`;
  // Grey is no palette family with a `main`, so its step 500 stands in as the seventh pair.
  const mains = [...FAMILIES.map((family) => [family, palette[family].main]), ['grey', palette.grey[500]]] as [
    RingName,
    string,
  ][];

  // Each pair gives two entries: `error` becomes a 2px ring and `errorButton` a soft drop shadow.
  // `Object.fromEntries` loses the key names, hence the cast.
  return {
    button: dark ? '0 2px 0 rgb(0 0 0 / 5%)' : '0 2px #0000000b',
    text: '0 -1px 0 rgb(0 0 0 / 12%)',
    z1: dark
      ? '0 1px 2px rgb(0 0 0 / 30%), 0 4px 8px rgb(0 0 0 / 30%), 0 12px 24px rgb(0 0 0 / 24%)'
      : `0 1px 4px ${alpha(palette.grey[900], 0.08)}`,
    ...Object.fromEntries(
      mains.flatMap(([name, main]) => [
        [name, ring(main)],
        [`${name}Button`, raised(main)],
      ]),
    ),
  } as CustomShadows;
}

/** The shadow of a colour family or of its raised button; any other name gives the primary one. */
export function getShadow(theme: Theme, name: string): string {
  // `grey`, `z1` and the like exist in the map but do not match, so they give the primary ring as
  // well.
  const known = /^(secondary|error|warning|info|success|(primary|secondary|error|warning|info|success)Button)$/;
  return theme.customShadows[known.test(name) ? (name as keyof CustomShadows) : 'primary'];
}

declare module '@mui/material/styles' {
  interface Theme {
    customShadows: CustomShadows;
  }
  interface ThemeOptions {
    customShadows?: CustomShadows;
  }
}
