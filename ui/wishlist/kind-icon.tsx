/*
 * Maps a wish's kind to an icon and draws it; some kinds share one, such as 'searching' and
 * 'pending'.
 */
import CableRounded from '@mui/icons-material/CableRounded';
import CheckCircleOutlineRounded from '@mui/icons-material/CheckCircleOutlineRounded';
import HelpOutlineRounded from '@mui/icons-material/HelpOutlineRounded';
import LoginRounded from '@mui/icons-material/LoginRounded';
import SearchOffRounded from '@mui/icons-material/SearchOffRounded';
import SyncRounded from '@mui/icons-material/SyncRounded';
import type { SvgIconProps } from '@mui/material/SvgIcon';
import type { ComponentType } from 'react';
import type { AvailabilityKind } from './availability';

/**
 * The Record type makes the compiler demand an entry here for a kind that is added later.
 */
const ICONS: Record<AvailabilityKind, ComponentType<SvgIconProps>> = {
  available: CheckCircleOutlineRounded,
  found: CheckCircleOutlineRounded,
  partial: HelpOutlineRounded,
  searching: SyncRounded,
  pending: SyncRounded,
  signin: LoginRounded,
  nomatch: SearchOffRounded,
  'no-search': SearchOffRounded,
  'no-pool': CableRounded,
};

export function KindIcon({ kind, ...icon }: SvgIconProps & { kind: AvailabilityKind }) {
  const Icon = ICONS[kind];
  // The caller's props come after fontSize, so a fontSize passed in wins over 'small'.
  return <Icon fontSize="small" {...icon} />;
}
