/*
 * Builds an icon button whose look comes from a variant, a shape and a colour family. Base styles
 * come first and the variant's styles are spread over them, so a variant only states what differs.
 * The disabled greys come last and leave out the text variant, which gets no filled background.
 */
import IconButton, { type IconButtonProps } from '@mui/material/IconButton';
import { alpha, keyframes, styled, type Theme } from '@mui/material/styles';
import type { Family } from '../theme/palette';
import { getShadow } from '../theme/shadows';

type Variant = 'contained' | 'light' | 'shadow' | 'outlined' | 'dashed' | 'text';

/**
 * MUI's own color is replaced because the value must be a key of the palette that has all the
 * shades read below.
 */
interface ThemedIconButtonProps extends Omit<IconButtonProps, 'color'> {
  variant?: Variant;
  shape?: 'rounded' | 'square';
  color?: Family;
}

/**
 * The ring widens from 0 to 6 pixels while it fades. Being pressed switches the animation off, so
 * letting go starts it afresh; it also runs once when the button first appears.
 */
const spread = keyframes({ from: { opacity: 0.9, outlineWidth: 0 }, to: { opacity: 0, outlineWidth: 6 } });

function variantStyle(theme: Theme, variant: Variant, color: Family) {
  const { contrastText, lighter, light, main, dark } = theme.palette[color];
  const hover = { color: dark, borderColor: dark };
  // Every variant needs a case here, as there is no default to fall back on.
  switch (variant) {
    case 'contained':
      return { color: contrastText, backgroundColor: main, '&:hover': { backgroundColor: dark } };
    case 'light':
      return { color: main, backgroundColor: lighter, '&:hover': { backgroundColor: alpha(light, 0.5) } };
    // The shadow is looked up by family: "primary" asks for "primaryButton".
    case 'shadow':
      return {
        color: contrastText,
        backgroundColor: main,
        boxShadow: getShadow(theme, `${color}Button`),
        '&:hover': { backgroundColor: dark, boxShadow: 'none' },
      };
    case 'outlined':
      // A border without a colour follows the text colour, here the family's main shade, until
      // hovering sets both to dark.
      return { border: '1px solid', '&:hover': { ...hover, backgroundColor: 'transparent' } };
    case 'dashed':
      return { border: '1px dashed', backgroundColor: lighter, '&:hover': hover };
    case 'text': {
      const backgroundColor = color === 'secondary' ? alpha(light, 0.1) : lighter;
      return { '&:hover': { color: dark, backgroundColor } };
    }
  }
}

/** An icon button in the colours of a family. It answers a press with a short glow around it. */
export const ThemedIconButton = styled(
  ({ variant: _variant, shape: _shape, color: _color, ...button }: ThemedIconButtonProps) => <IconButton {...button} />,
)(({ theme, variant = 'text', shape = 'square', color = 'primary' }) => ({
  borderRadius: shape === 'rounded' ? '50%' : 4,
  color: theme.palette[color].main,
  ...variantStyle(theme, variant, color),
  '&:focus-visible': { outline: `2px solid ${theme.palette[color].dark}`, outlineOffset: 2 },
  '&::after': {
    content: '""',
    position: 'absolute',
    inset: 0,
    borderRadius: 'inherit',
    opacity: 0,
    outline: `0 solid ${theme.palette[color].main}`,
    animation: `${spread} 0.5s`,
  },
  '&:active::after': { animation: 'none' },
  ...(variant !== 'text' && {
    '&.Mui-disabled, &.Mui-disabled:hover': {
      color: theme.palette.grey[300],
      backgroundColor: theme.palette.grey[200],
    },
  }),
}));
