/*
 * Draws one chart summary as a card: a large icon on top, then the title, a genre chip beside the
 * age, and a sentence made from the genre. It holds no state of its own. The age is shown as it
 * stands, since it arrives already in words.
 */
import BarChartRounded from '@mui/icons-material/BarChartRounded';
import Box from '@mui/material/Box';
import Chip from '@mui/material/Chip';
import Stack from '@mui/material/Stack';
import Typography from '@mui/material/Typography';
import { LIFTED_BY_POINTER } from '../kit/cards/lifted-by-pointer';
import { MainCard } from '../kit/cards/main-card';
import { useText } from '../locales/use-text';
import type { ChartSummary } from './sample-charts';

/**
 * The title is held to one line, so a long one is cut off and does not make its card taller.
 */
export function ChartCard({ chart: { title, genre, lastUpdated } }: { chart: ChartSummary }) {
  const text = useText();
  return (
    <MainCard content={false} sx={{ ...LIFTED_BY_POINTER, cursor: 'pointer' }}>
      <Box sx={{ display: 'grid', placeItems: 'center', height: 200, backgroundColor: 'action.hover' }}>
        <BarChartRounded sx={{ fontSize: 64, color: 'text.secondary' }} />
      </Box>
      <Stack sx={{ gap: 1, padding: 2 }}>
        <Typography variant="h5" component="h2" noWrap>
          {title}
        </Typography>
        <Stack direction="row" sx={{ alignItems: 'center', justifyContent: 'space-between' }}>
          <Chip size="small" variant="outlined" color="primary" label={genre} />
          <Typography variant="caption">{lastUpdated}</Typography>
        </Stack>
        <Typography variant="body2" sx={{ color: 'text.secondary' }}>
          {text('charts.about', { genre: genre.toLowerCase() })}
        </Typography>
      </Stack>
    </MainCard>
  );
}
