import LinearProgress from '@mui/material/LinearProgress';
import type { Familiarity } from '../../common/set-history';

/** How well the DJ knows a track, from 0 to 100, in the colour of its tier. */
export function FamiliarityScore({ score, tier }: Familiarity) {
  const color = TIER_COLORS[tier];
  return (
    <div style={{ width: 60, color }}>
      <strong>{score}</strong>
      <LinearProgress variant="determinate" color="inherit" value={score} sx={{ height: 4 }} />
    </div>
  );
}

const TIER_COLORS: Record<Familiarity['tier'], string> = {
  cold: '#94a3b8',
  warming: '#0ea5e9',
  familiar: '#22c55e',
  hot: '#ef4444',
};
