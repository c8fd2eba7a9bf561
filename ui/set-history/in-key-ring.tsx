import Typography from '@mui/material/Typography';
import { Ring } from '../kit/charts/ring';
import { Percent } from '../kit/values/percent';

/** The share of changes from one track to the next that stay in key. */
export function InKeyRing({ percent, caption }: { percent: number; caption?: string }) {
  const color = percent >= 75 ? 'success' : percent >= 50 ? 'warning' : 'error';
  return (
    <Ring value={percent} color={`${color}.main`}>
      <Typography variant="h4" component="p" color={color}>
        <Percent value={percent} />
      </Typography>
      {caption && (
        <Typography variant="caption" sx={{ color: 'text.secondary' }}>
          {caption}
        </Typography>
      )}
    </Ring>
  );
}
