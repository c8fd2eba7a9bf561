/*
 * Extends MUI's Avatar with preset sizes and the colour families of the theme, and supplies a
 * fallback picture. The style is merged from the size, then the colours of the type, then a ring
 * for badges, and a later part overrides an earlier one.
 */
import Avatar, { type AvatarProps } from '@mui/material/Avatar';
import { styled, type Theme } from '@mui/material/styles';
import type { Family } from '../theme/palette';

const AVATAR_SIZES = {
  badge: { width: 20, height: 20, fontSize: '0.675rem' },
  xs: { width: 24, height: 24, fontSize: '0.75rem' },
  sm: { width: 32, height: 32, fontSize: '0.875rem' },
  md: { width: 40, height: 40, fontSize: '1rem' },
  lg: { width: 52, height: 52, fontSize: '1.2rem' },
  xl: { width: 64, height: 64, fontSize: '1.5rem' },
};

interface ThemedAvatarProps extends Omit<AvatarProps, 'color'> {
  color?: Family;
  type?: 'filled' | 'outlined' | 'combined';
  size?: keyof typeof AVATAR_SIZES;
}

/**
 * Without a type the avatar gets the pale fill of "combined" but no border.
 */
function typeStyle(theme: Theme, color: Family, type: ThemedAvatarProps['type']) {
  const { lighter, light, main, contrastText } = theme.palette[color];
  switch (type) {
    case 'filled':
      return { color: contrastText, backgroundColor: main };
    case 'outlined':
      return { color: main, backgroundColor: 'transparent', border: `1px solid ${main}` };
    case 'combined':
      return { color: main, backgroundColor: lighter, border: `1px solid ${light}` };
    default:
      return { color: main, backgroundColor: lighter };
  }
}

/**
 * The three styling props are taken out here so that they don't reach Avatar; the style function
 * below still receives them. The badge ring comes last because it must replace the border of an
 * outlined type, and it has the page's background colour.
 */
export const ThemedAvatar = styled(({ color: _color, type: _type, size: _size, ...avatar }: ThemedAvatarProps) => (
  <Avatar {...avatar} />
))(({ theme, color = 'primary', type, size = 'md' }) => ({
  ...AVATAR_SIZES[size],
  ...typeStyle(theme, color, type),
  ...(size === 'badge' && { border: `2px solid ${theme.palette.background.default}` }),
}));

/**
 * It has to be URL-encoded below, since a bare "#" in the stroke colour would start a fragment and
 * cut the data URL short.
 */
const HEADPHONES = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 64 64" fill="none" stroke="#E5E7EB" stroke-width="2.5">
<circle cx="32" cy="34" r="14"/><path d="M12 34a20 20 0 0 1 40 0"/>
<rect x="6" y="26" width="10" height="16" rx="4"/><rect x="48" y="26" width="10" height="16" rx="4"/></svg>`;

/** The picture of a user who has none. */
export const DEFAULT_AVATAR_IMAGE = `data:image/svg+xml,${encodeURIComponent(HEADPHONES)}`;
