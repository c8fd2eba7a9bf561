/*
 * Sorts tempos into bands and draws the band of a track as a chip in its colour, or a dash when
 * the tempo is unknown.
 */
import Chip from '@mui/material/Chip';
import type { RangeBreakdowns } from '../../common/set-history';
import { readableColor } from '../kit/values/readable-color';
import { useText } from '../locales/use-text';

/**
 * Taken from the type of the answer, so a band added there does not compile until it has a colour
 * below.
 */
type EnergyBand = RangeBreakdowns['energy'][number]['band'];

export const ENERGY_COLORS: Record<EnergyBand, string> = {
  high: '#ef4444',
  medium: '#f59e0b',
  low: '#3b82f6',
  unknown: '#9ca3af',
};

/**
 * A tempo of 0 counts as unknown, like null. The limits belong to the upper band: 140 is high,
 * 139.9 and 90 are medium, 89.9 is low.
 */
function energyBand(bpm: number | null | undefined): EnergyBand {
  if (!bpm) return 'unknown';
  if (bpm >= 140) return 'high';
  return bpm >= 90 ? 'medium' : 'low';
}

/** How a track moves the floor, as far as its tempo tells. */
export function EnergyChip({ bpm }: { bpm: number | null | undefined }) {
  const text = useText();
  const band = energyBand(bpm);
  if (band === 'unknown') return '—';
  const color = ENERGY_COLORS[band];
  return (
    <Chip
      size="small"
      variant="outlined"
      label={text(`energy.${band}`)}
      sx={{ color: readableColor(color), borderColor: color }}
    />
  );
}
