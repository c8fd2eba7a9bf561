/*
 * Styles the button shared by links and group headers: a labelled row in the wide sidebar, a 36
 * pixel square in the strip, tinted in both when active.
 */
import ListItemButton from '@mui/material/ListItemButton';
import { styled } from '@mui/material/styles';
import type { ElementType } from 'react';

interface NavRowProps {
  /** The sidebar is open and shows labels; closed, it is a strip of icons. */
  isWide: boolean;
  level: number;
  isActive: boolean;
  component?: ElementType;
  to?: string;
}

/**
 * Used for styling only and kept from the element below, which would otherwise receive them as
 * attributes; component and to pass through.
 */
const OWN_PROPS = ['isWide', 'level', 'isActive'];

/** One line of the sidebar. */
export const NavRow = styled(ListItemButton, {
  shouldForwardProp: (prop) => !OWN_PROPS.includes(String(prop)),
})<NavRowProps>(({ theme, isWide, level, isActive }) => {
  const { primary, text } = theme.palette;
  const accent = theme.palette.mode === 'dark' ? primary.dark : primary.main;
  const color = isActive ? accent : text.primary;

  // In the wide form level 1 is indented by 20 pixels, level 2 by 40. The inactive row keeps a
  // transparent border, so its content does not shift when it becomes active.
  return {
    minHeight: 32,
    color,
    whiteSpace: 'nowrap',
    '& > .MuiSvgIcon-root': { color, flexShrink: 0, fontSize: isWide ? '1rem' : '1.25rem' },
    '&.Mui-focusVisible': { outlineOffset: -2 },
    ...(isWide
      ? {
          gap: 12,
          padding: `0 12px 0 ${level * 20}px`,
          borderRight: `2px solid ${isActive ? accent : 'transparent'}`,
          ...(isActive && { '&, &:hover': { backgroundColor: primary.lighter } }),
        }
      : {
          width: 36,
          minHeight: 36,
          margin: '2px auto',
          padding: 0,
          borderRadius: 4,
          justifyContent: 'center',
          ...(isActive && { '&, &:hover': { backgroundColor: primary.lighter } }),
        }),
  };
});
