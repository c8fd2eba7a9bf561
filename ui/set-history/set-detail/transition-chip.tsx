/*
 * Shows a transition kind as a coloured chip with a short label and a longer explanation as its
 * title, or as a dash when the kind is unknown.
 */
import Chip, { type ChipProps } from '@mui/material/Chip';
import type { TransitionKind } from '../../../common/camelot-transitions';
import { useText } from '../../locales/use-text';

/**
 * The record type demands a colour for each known kind, so a kind added to the union fails to
 * compile until it has one here.
 */
const COLORS: Record<Exclude<TransitionKind, 'unknown'>, ChipProps['color']> = {
  perfect_match: 'success',
  energy_raise: 'success',
  energy_drop: 'info',
  mood_lift: 'success',
  mood_drop: 'info',
  energy_boost: 'success',
  energy_cut: 'warning',
  diagonal: 'info',
  out_of_key: 'error',
};

/** What the change of key from the track before does to the floor. */
export function TransitionChip({ kind }: { kind: TransitionKind }) {
  const text = useText();
  // Returning here also narrows the type, without which the colour lookup below would not compile.
  if (kind === 'unknown') return '—';
  return (
    <Chip
      size="small"
      variant="outlined"
      color={COLORS[kind]}
      label={text(`transition.${kind}`)}
      title={text(`transition.${kind}.help`)}
    />
  );
}
