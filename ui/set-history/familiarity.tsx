import type { Familiarity } from '../../common/played-tracks';
import { ShareBar } from '../kit/cards/share-bar';

/** How well the DJ knows a track, from 0 to 100, in the colour of its tier. */
export function FamiliarityScore({ score, tier }: Familiarity) {
  const color = TIER_COLORS[tier];
  return (
    <div style={{ width: 60, color }}>
      <strong>{score}</strong>
      <ShareBar color="inherit" value={score} />
    </div>
  );
}

const TIER_COLORS: Record<Familiarity['tier'], string> = {
  cold: '#94a3b8',
  warming: '#0ea5e9',
  familiar: '#22c55e',
  hot: '#ef4444',
};
