/*
 * Turns a finished theme into style overrides for MUI's content components: the page baseline,
 * popovers, cards, alerts, accordions, dialogs and tables. The palette and the custom shadows go
 * in, shared borders and a hover shade are derived from them, and one plain object comes out,
 * keyed by MUI component name. `buildTheme` calls it once the shadows are set and spreads the
 * result last into `theme.components`. The colours are baked into the strings at that moment, so
 * another mode or preset needs a new theme.
 */
import { alpha, type Theme } from '@mui/material/styles';
import { FAMILIES } from '../palette';
import { ink } from './ink';

/** Cards, dialogs, tables and everything else that carries content. */
export function surfaceStyles(theme: Theme): NonNullable<Theme['components']> {
  // `createTheme` does not make `customShadows` by itself. `buildTheme` assigns it before this
  // call; without it, reading `z1` for the popover below would throw.
  const { palette, customShadows } = theme;
  const line = `1px solid ${palette.divider}`;
  // The heavier line goes on the side that faces the table body: below the head and above the
  // footer. Their outer sides take the thin one.
  const headLine = `2px solid ${palette.divider}`;
  // In light mode this is grey 300, #d9d9d9 with the light greys. In dark mode grey 300 would be
  // the much brighter #8c8c8c, so the border takes grey 200, #595959.
  const frame = `1px solid ${palette.mode === 'dark' ? palette.grey[200] : palette.secondary.light}`;
  // The ground of a table row under the pointer. In dark mode `secondary.lighter` is #1e1e1e, the
  // same as the paper, and would not show on it; A700 is #1f1f1f.
  const quiet = palette.mode === 'dark' ? palette.grey.A700 : palette.secondary.lighter;

  // The three style groups are joined by a shallow spread, so an entry here replaces one of the
  // same name from the action or input styles as a whole. Default props set here, such as the
  // tooltip's delay, win over the texts that `addTexts` merges in later.
  return {
    MuiCssBaseline: {
      styleOverrides: {
        // Quiet in a dark room: a thumb without a track.
        html: { scrollbarColor: `${alpha(palette.text.primary, 0.3)} transparent` },
        body: { WebkitFontSmoothing: 'antialiased' },
        // Figures of one width stand in columns. In running text they would stretch its hyphens.
        '.main-table': { fontVariantNumeric: 'tabular-nums' },
        // Charts take the focus, for the arrow keys, and hide it themselves.
        '.MuiChartsSurface-root [tabindex]:focus-visible': {
          outline: `2px solid ${palette.primary.main} !important`,
          outlineOffset: '-2px',
          borderRadius: 4,
        },
        '::selection': { background: palette.primary[200], color: palette.text.primary },
        '@media (prefers-reduced-motion: reduce)': {
          '*, *::before, *::after': { animationDuration: '0.01ms !important', transitionDuration: '0.01ms !important' },
        },
      },
    },
    MuiPaper: { styleOverrides: { root: { backgroundImage: 'none' } } },
    MuiPopover: { styleOverrides: { paper: { boxShadow: customShadows.z1, border: line } } },
    MuiCardContent: { styleOverrides: { root: { padding: 20, '&:last-child': { paddingBottom: 20 } } } },
    MuiTypography: {
      styleOverrides: { gutterBottom: { marginBottom: 12 } },
      variants: FAMILIES.map((color) => ({ props: { color }, style: { color: ink(theme, color) } })),
    },
    MuiLinearProgress: { styleOverrides: { root: { height: 6, borderRadius: 100 }, bar: { borderRadius: 100 } } },
    MuiTooltip: {
      defaultProps: { enterDelay: 400 },
      styleOverrides: { tooltip: { color: palette.background.paper, backgroundColor: palette.grey[700] } },
    },
    MuiAlert: {
      variants: FAMILIES.filter((family) => family !== 'primary' && family !== 'secondary').flatMap((severity) => {
        // Shared by both variants below. The words keep the page's text colour; the ground and the
        // icon carry the severity.
        const style = {
          color: palette.text.primary,
          backgroundColor: palette[severity].lighter,
          '& .MuiAlert-icon': { color: ink(theme, severity) },
        };
        // Four severities with two variants apiece make a flat list of eight. MUI has no built-in
        // colours for `border`, so its whole look has to come from here.
        return [
          { props: { variant: 'standard' as const, severity }, style },
          {
            props: { variant: 'border' as const, severity },
            style: { ...style, padding: '10px 16px', border: `1px solid ${palette[severity].light}` },
          },
        ];
      }),
    },

    MuiAccordion: {
      defaultProps: { disableGutters: true, square: true, elevation: 0 },
      styleOverrides: {
        root: {
          border: frame,
          '&:not(:last-child)': { borderBottom: 0 },
          '&::before': { display: 'none' },
          '&.Mui-disabled': { backgroundColor: palette.secondary.lighter },
        },
      },
    },
    MuiAccordionSummary: {
      styleOverrides: {
        root: { flexDirection: 'row-reverse' },
        content: { marginLeft: 8 },
        expandIconWrapper: { '&.Mui-expanded': { transform: 'rotate(90deg)' } },
      },
    },
    MuiAccordionDetails: {
      styleOverrides: { root: { padding: theme.spacing(2), borderTop: frame } },
    },

    MuiBackdrop: {
      styleOverrides: { root: { '&:not(.MuiBackdrop-invisible)': { backgroundColor: 'rgb(0 0 0 / 70%)' } } },
    },
    MuiDialogTitle: { styleOverrides: { root: { fontSize: '1rem', fontWeight: 500 } } },
    MuiDialogContentText: { styleOverrides: { root: { fontSize: '0.875rem', color: palette.text.primary } } },

    MuiTableHead: {
      styleOverrides: { root: { backgroundColor: palette.grey[50], borderTop: line, borderBottom: headLine } },
    },
    MuiTableFooter: {
      styleOverrides: { root: { backgroundColor: palette.grey[50], borderTop: headLine, borderBottom: line } },
    },
    MuiTableRow: { styleOverrides: { root: { '&.MuiTableRow-hover:hover': { backgroundColor: quiet } } } },
    MuiTableBody: {
      styleOverrides: {
        root: {
          '&.striped .MuiTableRow-root:nth-of-type(even)': { backgroundColor: palette.grey[50] },
          '& .MuiTableRow-root:hover': { backgroundColor: quiet },
          '& .MuiTableRow-root:last-of-type .MuiTableCell-root': { borderBottom: 0 },
        },
      },
    },
    MuiTableCell: {
      styleOverrides: {
        root: {
          fontSize: '0.875rem',
          fontVariantNumeric: 'tabular-nums',
          padding: 12,
          borderColor: palette.divider,
          '&:first-of-type': { paddingLeft: 24 },
          '&:last-of-type': { paddingRight: 24 },
        },
        head: {
          position: 'relative',
          fontSize: '0.75rem',
          fontWeight: 600,
          textTransform: 'uppercase',
          '&:not(:last-of-type)::after': {
            content: '""',
            position: 'absolute',
            insetInlineEnd: 0,
            top: '25%',
            height: '50%',
            borderRight: line,
          },
        },
        footer: { fontSize: '0.75rem', fontWeight: 600, textTransform: 'uppercase' },
      },
    },
    MuiTablePagination: {
      styleOverrides: { selectLabel: { fontSize: '0.875rem' }, displayedRows: { fontSize: '0.875rem' } },
    },
  };
}

/**
 * Lets `variant="border"` pass the type check of Alert. The look itself comes from the variants
 * above, so the two have to change together.
 */
declare module '@mui/material/Alert' {
  interface AlertPropsVariantOverrides {
    border: true;
  }
}
