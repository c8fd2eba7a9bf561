/*
 * Gives each rotation status one colour and one icon, shared with the rotation page so that a
 * status looks the same there as on a chip.
 */
import HistoryToggleOffRounded from '@mui/icons-material/HistoryToggleOffRounded';
import TrendingDownRounded from '@mui/icons-material/TrendingDownRounded';
import TrendingFlatRounded from '@mui/icons-material/TrendingFlatRounded';
import TrendingUpRounded from '@mui/icons-material/TrendingUpRounded';
import Chip from '@mui/material/Chip';
import type { RotationStatus } from '../../common/played-tracks';
import { useText } from '../locales/use-text';

/**
 * The literal types let a status index straight into MUI's colours. 'default' is a colour of chips
 * but not of icons.
 */
export const ROTATION_COLORS = {
  rising: 'success',
  in_rotation: 'primary',
  declining: 'warning',
  retired: 'error',
  none: 'default',
} as const;

export const ROTATION_ICONS = {
  rising: TrendingUpRounded,
  in_rotation: TrendingFlatRounded,
  declining: TrendingDownRounded,
  retired: HistoryToggleOffRounded,
  none: TrendingFlatRounded,
};

export function RotationChip({ status }: { status: RotationStatus }) {
  const text = useText();
  return <Chip size="small" color={ROTATION_COLORS[status]} label={text(`rotation.${status}`)} />;
}
