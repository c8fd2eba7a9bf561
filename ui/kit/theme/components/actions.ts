/*
 * Builds the part of a MUI theme that styles buttons, chips, badges, links, pagination, tabs and
 * list items, and declares the extra variants, sizes and colours to TypeScript. actionStyles reads
 * the palette of the given theme and returns default props, style overrides and variants by
 * component name. Variants that exist once per colour family are generated from FAMILIES, with
 * their text colour taken from ink. The module declarations at the end have to agree with those
 * variants: the styles work at run time, the declarations let callers name them.
 */
import { alpha, type Theme } from '@mui/material/styles';
import { FAMILIES } from '../palette';
import { getShadow } from '../shadows';
import { ink, quietInk } from './ink';

/** Buttons, links, tabs and other things that are pressed. */
export function actionStyles(theme: Theme): NonNullable<Theme['components']> {
  // Colours are worked out here and end up as plain values in the result, so another scheme or
  // palette needs another call.
  const { palette } = theme;
  // The hover background of list item buttons, a grey picked to suit the scheme.
  const quiet = palette.grey[palette.mode === 'dark' ? 'A700' : 100];

  // The disabled rule for dashed and shadow buttons stands before the family variants, which set
  // border, background and shadow for the same buttons. With equal weight the later rule would
  // win, so the doubled && gives the disabled one more weight than their resting styles. A
  // disabled button keeps its pointer events, whereas an icon button that is loading gives them up
  // and cannot be clicked.
  return {
    MuiButtonBase: {
      defaultProps: { disableRipple: true },
      styleOverrides: {
        // Pointer events reach a disabled button, so that its tooltip can say why it is disabled.
        root: { '&.Mui-disabled': { pointerEvents: 'auto', cursor: 'not-allowed' } },
      },
    },
    MuiButtonGroup: { defaultProps: { disableRipple: true } },
    MuiButton: {
      defaultProps: { disableElevation: true },
      styleOverrides: {
        root: {
          borderRadius: 4,
          fontWeight: 500,
          '&:lang(fr)': { textTransform: 'none' },
          // While it loads, its label may make room for the busy indicator.
          '&.Mui-disabled:not(.MuiButton-loadingPositionCenter), & .MuiButton-loadingIndicator': {
            color: alpha(palette.text.primary, 0.4),
          },
        },
      },
      variants: [
        ...(['dashed', 'shadow'] as const).map((variant) => ({
          props: { variant, disabled: true },
          style: {
            '&&': { borderColor: 'transparent', backgroundColor: palette.action.disabledBackground, boxShadow: 'none' },
          },
        })),
        { props: { size: 'extraSmall' }, style: { minWidth: 56, padding: '2px 8px', fontSize: '0.625rem' } },
        ...FAMILIES.flatMap((color) => {
          // Text and outlined exist in MUI and just get a readable text colour here. Dashed and
          // shadow are new to it, so they bring their own border, background and hover styles.
          const shades = palette[color];
          // The shadow's name is put together from the family, such as primaryButton for primary,
          // so getShadow has to know a name of that form for each entry in FAMILIES.
          return [
            { props: { variant: 'text' as const, color }, style: { color: ink(theme, color) } },
            { props: { variant: 'outlined' as const, color }, style: { color: ink(theme, color) } },
            {
              props: { variant: 'dashed' as const, color },
              style: {
                color: ink(theme, color),
                border: `1px dashed ${shades.main}`,
                backgroundColor: shades.lighter,
                '&:hover': { color: shades.dark, borderColor: shades.dark, backgroundColor: shades.lighter },
              },
            },
            {
              props: { variant: 'shadow' as const, color },
              style: {
                color: shades.contrastText,
                backgroundColor: shades.main,
                boxShadow: getShadow(theme, `${color}Button`),
                '&:hover': { backgroundColor: shades.dark, boxShadow: 'none' },
              },
            },
          ];
        }),
      ],
    },
    MuiIconButton: {
      styleOverrides: {
        root: { borderRadius: 4, '&.MuiIconButton-loading': { pointerEvents: 'none' } },
        sizeSmall: { width: 30, height: 30, fontSize: '1rem' },
        sizeMedium: { width: 36, height: 36, fontSize: '1.25rem' },
        sizeLarge: { width: 44, height: 44, fontSize: '1.5rem' },
      },
    },
    MuiToggleButton: {
      styleOverrides: {
        root: {
          textTransform: 'none',
          '&.Mui-disabled': { borderColor: palette.divider, color: palette.text.disabled },
        },
      },
    },
    MuiChip: {
      styleOverrides: { root: { borderRadius: 4 } },
      variants: [
        { props: { size: 'large' }, style: { height: 40, fontSize: '1rem' } },
        {
          props: { variant: 'outlined' as const, color: 'default' as const },
          style: { borderColor: palette.grey[palette.mode === 'dark' ? 300 : 400] },
        },
        ...FAMILIES.flatMap((color) => {
          const shades = palette[color];
          // Shared by light and combined, which differ in the border alone. The delete icon
          // inherits the text colour, also under the pointer, so that it does not fall back to a
          // grey of its own.
          const soft = {
            color: ink(theme, color),
            backgroundColor: shades.lighter,
            '& .MuiChip-deleteIcon, & .MuiChip-deleteIcon:hover': { color: 'inherit' },
          };
          // Combined spreads soft into a new object, so its border does not reach the light
          // variant.
          return [
            { props: { variant: 'light' as const, color }, style: soft },
            {
              props: { variant: 'combined' as const, color },
              style: { ...soft, border: `1px solid ${shades.light}` },
            },
            { props: { variant: 'outlined' as const, color }, style: { color: ink(theme, color) } },
          ];
        }),
      ],
    },
    MuiBadge: {
      styleOverrides: { standard: { minWidth: 18, height: 18, padding: 4 } },
      variants: FAMILIES.map((color) => ({
        props: { variant: 'light' as const, color },
        style: { '& .MuiBadge-badge': { color: ink(theme, color), backgroundColor: palette[color].lighter } },
      })),
    },
    MuiLink: { defaultProps: { underline: 'hover' }, styleOverrides: { root: { color: ink(theme, 'primary') } } },
    MuiPagination: {
      defaultProps: { shape: 'rounded' },
      styleOverrides: { ul: { rowGap: 6 } },
      variants: FAMILIES.map((color) => ({
        props: { variant: 'combined' as const, color },
        style: {
          '& .MuiPaginationItem-root': { border: `1px solid ${palette.divider}` },
          '& .MuiPaginationItem-root.Mui-selected': {
            color: ink(theme, color),
            backgroundColor: palette[color].lighter,
            borderColor: palette[color].light,
          },
        },
      })),
    },
    MuiTabs: { styleOverrides: { root: { minHeight: 46 } } },
    MuiTab: {
      styleOverrides: {
        root: {
          minHeight: 46,
          borderRadius: 4,
          color: quietInk(theme),
          textTransform: 'none',
          '&:hover': { backgroundColor: alpha(palette.primary.lighter, 0.6) },
          '&.Mui-selected': { color: ink(theme, 'primary') },
          '&.Mui-focusVisible': { outline: `2px solid ${palette.secondary.dark}`, outlineOffset: -3 },
        },
      },
    },
    MuiListItemButton: {
      styleOverrides: {
        root: {
          '&:hover': { backgroundColor: quiet },
          '&.Mui-selected, &.Mui-selected .MuiListItemIcon-root': { color: ink(theme, 'primary') },
          '&.Mui-selected, &.Mui-selected:hover': { backgroundColor: palette.primary.lighter },
        },
      },
    },
    MuiMenuItem: { styleOverrides: { root: { gap: 12, '& .MuiListItemIcon-root': { minWidth: 24 } } } },
    MuiListSubheader: { styleOverrides: { root: { color: quietInk(theme) } } },
    MuiListItemIcon: { styleOverrides: { root: { minWidth: 24 } } },
  };
}

/**
 * TypeScript merges these interfaces into those of MUI. They produce no code, but without them
 * variant="dashed" on a Button would be a type error. A name added here also needs a matching
 * entry in actionStyles, or the button is accepted and stays without that style.
 */
declare module '@mui/material/Button' {
  interface ButtonPropsVariantOverrides {
    dashed: true;
    shadow: true;
  }
  // Matches the extraSmall entry in the button variants, which sets minimum width, padding and
  // font size.
  interface ButtonPropsSizeOverrides {
    extraSmall: true;
  }
}
declare module '@mui/material/Chip' {
  // Both are styled for each family, so a chip in the default colour gets nothing from them.
  interface ChipPropsVariantOverrides {
    light: true;
    combined: true;
  }
  // Matches the chip variant with a height of 40.
  interface ChipPropsSizeOverrides {
    large: true;
  }
}
declare module '@mui/material/Badge' {
  // Colours the small badge itself, through .MuiBadge-badge, and not the element that it sits on.
  interface BadgePropsVariantOverrides {
    light: true;
  }
}
declare module '@mui/material/Pagination' {
  // Draws a border around every page item and tints the selected one in its family's colour.
  interface PaginationPropsVariantOverrides {
    combined: true;
  }
  // MUI's own type has primary and secondary but not these four, for which the combined variant is
  // generated too.
  interface PaginationPropsColorOverrides {
    error: true;
    warning: true;
    info: true;
    success: true;
  }
}
