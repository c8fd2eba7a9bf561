import ListItemIcon from '@mui/material/ListItemIcon';
import ListItemText from '@mui/material/ListItemText';
import MenuItem, { type MenuItemProps } from '@mui/material/MenuItem';
import type { ReactNode } from 'react';

interface TrackActionProps extends MenuItemProps {
  icon: ReactNode;
  label: string;
  /** Why the action cannot be taken now. */
  refusal?: string;
}

export function TrackAction({ icon, label, refusal, disabled, onClick, sx, ...item }: TrackActionProps) {
  const isDisabled = disabled || refusal !== undefined;
  return (
    <MenuItem
      {...item}
      disabled={isDisabled}
      title={refusal}
      onClick={isDisabled ? undefined : onClick}
      // The pointer still finds out why a disabled action is disabled.
      sx={[{ '&.Mui-disabled': { pointerEvents: 'auto', cursor: 'default' } }, ...(Array.isArray(sx) ? sx : [sx])]}
    >
      <ListItemIcon>{icon}</ListItemIcon>
      <ListItemText>{label}</ListItemText>
    </MenuItem>
  );
}
