/*
 * Builds the part of a MUI theme that styles text fields, checkboxes, radio buttons and switches.
 * Checkboxes and radio buttons get icons drawn in CSS by ControlIcon, whose class names tell its
 * shape and state. Their size comes from a font size that the control sets and the icon follows,
 * while a switch takes its measures from a table by its size prop. inputStyles reads all colours
 * from the given theme, partly through ink and quietInk, and returns overrides by component name.
 */
import { alpha, styled, type Theme } from '@mui/material/styles';
import { ink, quietInk } from './ink';

/**
 * Font sizes of the checkbox. ControlIcon is 1em wide and high, so the class size-medium gives a
 * box of 1.35rem.
 */
const CHECKBOX_SIZES = { small: '1.15rem', medium: '1.35rem', large: '1.6rem' };
/**
 * ring becomes the font size of the radio button and so the width of its icon in pixels. The dot
 * on screen is a gradient in ControlIcon that is solid up to 57% of the radius: a ring of 20 has
 * 18 inside its borders, hence a radius of 9 and a dot about 10 across.
 */
const RADIO_SIZES = {
  small: { ring: 16, dot: 8 },
  medium: { ring: 20, dot: 10 },
  large: { ring: 24, dot: 12 },
};
/**
 * The numbers of a size depend on one another, given the padding of 3 around the thumb. Height is
 * thumb plus 6, and travel is width minus thumb minus 6: for medium 16 + 6 = 22 and 44 - 16 - 6 =
 * 22. Changing one alone puts the thumb off centre or lets it stop short of the end.
 */
const SWITCH_SIZES = {
  small: { width: 28, height: 16, travel: 12, thumb: 10, radius: 8 },
  medium: { width: 44, height: 22, travel: 22, thumb: 16, radius: 16 },
  large: { width: 60, height: 28, travel: 32, thumb: 22, radius: 24 },
};

/**
 * The # of the colour has to be written as %23, since a bare # would end the image data and start
 * a fragment. ControlIcon sets the mark with !important because the rule for .box.on weighs more
 * than .checked, and its background shorthand would clear the image.
 */
const CHECK_MARK =
  "url(\"data:image/svg+xml,%3Csvg xmlns='http://www.w3.org/2000/svg' viewBox='0 0 16 16'%3E%3Cpath fill='none' stroke='%23fff' stroke-width='2.2' stroke-linecap='round' stroke-linejoin='round' d='m3.5 8.5 3 3 6-7'/%3E%3C/svg%3E\")";
/**
 * For a checkbox that is partly on. The viewBox lets the line scale with the box, as it does for
 * the check mark.
 */
const DASH =
  "url(\"data:image/svg+xml,%3Csvg xmlns='http://www.w3.org/2000/svg' viewBox='0 0 16 16'%3E%3Cpath stroke='%23fff' stroke-width='2.2' stroke-linecap='round' d='M4 8h8'/%3E%3C/svg%3E\")";

/** The box of a checkbox and the ring of a radio button: as large as the font of the control around it. */
const ControlIcon = styled('span')(({ theme }) => ({
  width: '1em',
  height: '1em',
  boxSizing: 'border-box',
  border: `1px solid ${theme.palette.grey[theme.palette.mode === 'dark' ? 300 : 400]}`,
  '&.box': { borderRadius: 4 },
  '&.ring': { borderRadius: '50%' },
  '&.on': { borderColor: theme.palette.primary.main },
  '&.box.on': { background: `${theme.palette.primary.main} center / contain no-repeat` },
  '&.checked': { backgroundImage: `${CHECK_MARK} !important` },
  '&.partly': { backgroundImage: `${DASH} !important` },
  '&.ring.on': { background: `radial-gradient(closest-side, ${theme.palette.primary.main} 57%, transparent 62%)` },
}));

/** Fields, checkboxes, radio buttons and switches. */
export function inputStyles(theme: Theme): NonNullable<Theme['components']> {
  const { palette } = theme;
  /** It is an unseen field in them that has the focus. */
  const focused = { outline: `2px solid ${palette.primary.main}`, outlineOffset: 2 };

  // The size tables become rules by way of Object.fromEntries: medium turns into &.size-medium
  // with its font size. Checkbox and radio button start with the class size-small. The switch sets
  // its radius on the root as well as on the track, so that the focus outline around the root is
  // rounded too. A collapsible text field keeps its input at full size with no opacity instead of
  // hiding it, because a hidden input could not take the focus that opens the field again.
  return {
    MuiCheckbox: {
      defaultProps: {
        className: 'size-small',
        icon: <ControlIcon className="box" />,
        checkedIcon: <ControlIcon className="box on checked" />,
        indeterminateIcon: <ControlIcon className="box on partly" />,
      },
      styleOverrides: {
        root: {
          '&.Mui-focusVisible .box': focused,
          ...Object.fromEntries(
            Object.entries(CHECKBOX_SIZES).map(([size, fontSize]) => [`&.size-${size}`, { fontSize }]),
          ),
        },
      },
    },
    MuiRadio: {
      defaultProps: {
        className: 'size-small',
        icon: <ControlIcon className="ring" />,
        checkedIcon: <ControlIcon className="ring on" />,
      },
      styleOverrides: {
        root: {
          '&.Mui-focusVisible .ring': focused,
          ...Object.fromEntries(
            Object.entries(RADIO_SIZES).map(([size, { ring }]) => [`&.size-${size}`, { fontSize: ring }]),
          ),
        },
      },
    },
    MuiSwitch: {
      styleOverrides: {
        root: { padding: 0, display: 'flex', '&:has(.Mui-focusVisible)': focused },
        switchBase: {
          padding: 3,
          '&.Mui-checked': { color: '#fff' },
          '&.Mui-checked + .MuiSwitch-track': { opacity: 1, backgroundColor: palette.primary.main },
        },
        thumb: { boxShadow: 'none' },
        track: { opacity: 1, backgroundColor: palette.grey[palette.mode === 'dark' ? 200 : 400] },
      },
      variants: Object.entries(SWITCH_SIZES).map(([size, { width, height, travel, thumb, radius }]) => ({
        props: { size: size as keyof typeof SWITCH_SIZES },
        style: {
          width,
          height,
          '& .MuiSwitch-switchBase': { padding: 3 },
          '& .MuiSwitch-switchBase.Mui-checked': { transform: `translateX(${travel}px)` },
          '& .MuiSwitch-thumb': { width: thumb, height: thumb },
          '& .MuiSwitch-track': { borderRadius: radius },
          borderRadius: radius,
        },
      })),
    },
    MuiFormControlLabel: {
      styleOverrides: {
        root: {
          '&:hover .MuiCheckbox-root': { backgroundColor: palette.primary.lighter },
          '&:hover .MuiCheckbox-root .box': { borderColor: palette.primary.main },
        },
      },
    },
    MuiFormHelperText: {
      styleOverrides: { root: { marginLeft: 0, marginTop: 4, '&.Mui-error': { color: ink(theme, 'error') } } },
    },
    MuiFormLabel: {
      styleOverrides: {
        root: {
          color: quietInk(theme),
          '&.Mui-focused': { color: ink(theme, 'primary') },
          '&.Mui-error': { color: ink(theme, 'error') },
        },
      },
    },
    MuiInputBase: { styleOverrides: { sizeSmall: { fontSize: '0.75rem' } } },
    MuiInputLabel: {
      styleOverrides: {
        outlined: {
          top: -4,
          '&.MuiInputLabel-shrink': { top: 0, padding: '0 8px', marginLeft: -6, background: palette.background.paper },
        },
      },
    },
    MuiOutlinedInput: {
      styleOverrides: {
        root: {
          borderRadius: 4,
          '& .MuiOutlinedInput-notchedOutline': { borderColor: palette.grey[palette.mode === 'dark' ? 200 : 300] },
          '&:hover:not(.Mui-disabled, .Mui-error) .MuiOutlinedInput-notchedOutline': {
            borderColor: palette.primary.light,
          },
          '&.Mui-disabled .MuiOutlinedInput-notchedOutline': { borderColor: palette.divider },
          '&.Mui-focused .MuiOutlinedInput-notchedOutline': {
            borderWidth: 1,
            boxShadow: `0 0 0 2px ${alpha(palette.primary.main, 0.3)}`,
          },
        },
        input: {
          padding: '10.5px 14px 10.5px 12px',
          '.MuiInputBase-sizeSmall &': { padding: '7.5px 8px 7.5px 12px' },
          '.MuiInputBase-adornedStart &': { paddingLeft: 0 },
          // There the frame around the lines has the padding.
          'textarea&': { padding: 0 },
        },
      },
    },
    // As high as every other field.
    MuiAutocomplete: {
      styleOverrides: {
        inputRoot: {
          '&.MuiOutlinedInput-root': { paddingBlock: 2.5 },
          // With and without chips.
          '&.MuiInputBase-sizeSmall.MuiInputBase-root': {
            paddingBlock: 2,
            '& .MuiAutocomplete-input.MuiAutocomplete-input': { paddingBlock: 5.5 },
          },
        },
      },
    },
    MuiTextField: {
      styleOverrides: {
        root: {
          // An empty search field rests as its icon; a click anywhere on it still lands in the input.
          '&.collapsible': { transition: theme.transitions.create('width', { duration: 150 }) },
          '&.collapsible:not(:focus-within)': {
            width: 36,
            '& .MuiInputBase-root': { height: 32, padding: 0, justifyContent: 'center' },
            '& .MuiInputAdornment-root': { margin: 0 },
            '& .MuiInputLabel-root, & .MuiOutlinedInput-notchedOutline legend': { display: 'none' },
            '& .MuiInputBase-input': { position: 'absolute', inset: 0, opacity: 0, cursor: 'pointer' },
            '& .MuiOutlinedInput-notchedOutline': { top: 0, opacity: 0.6 },
          },
        },
      },
    },
  };
}

/**
 * Adds the third size to MUI's own small and medium, for type checking alone. The keys of
 * SWITCH_SIZES are cast to the size type in inputStyles, so a further size needs an entry both
 * there and here.
 */
declare module '@mui/material/Switch' {
  interface SwitchPropsSizeOverrides {
    large: true;
  }
}
