/*
 * Shows the figures of the analysis as cards and, below them, what share of the genres could be
 * mended. While a new analysis runs the cards show placeholders, but the line below keeps the
 * former numbers.
 */
import Alert from '@mui/material/Alert';
import Box from '@mui/material/Box';
import Skeleton from '@mui/material/Skeleton';
import Typography from '@mui/material/Typography';
import { useIntl } from 'react-intl';
import type { GenreStatistics } from '../../common/tags';
import { MainCard } from '../kit/cards/main-card';
import { useText } from '../locales/use-text';

/**
 * Each name is both a field of the statistics and the end of a message key, so the two have to be
 * renamed together.
 */
const FIGURES = [
  ['totalUniqueGenres', 'primary'],
  ['variationGroups', 'warning'],
  ['invalidGenres', 'error'],
  ['compoundGenres', 'info'],
  ['tracksWithoutGenres', 'textSecondary'],
] as const;

interface GenreStatisticsPanelProps {
  statistics: GenreStatistics;
  /** The figures are about to change. */
  isLoading: boolean;
}

export function GenreStatisticsPanel({ statistics, isLoading }: GenreStatisticsPanelProps) {
  const text = useText();
  const { formatNumber } = useIntl();
  const { totalUniqueGenres, variationGroups, invalidGenres, compoundGenres } = statistics;
  // Tracks without genres stay out, since the other figures count genres or groups of them.
  const total = variationGroups + invalidGenres + compoundGenres;
  // With no genres the && yields 0 and nothing is divided by zero. For 200 genres with 12 groups,
  // 5 invalid and 3 compound, 20 of 200 gives 10.
  const percent = totalUniqueGenres && Math.round((total / totalUniqueGenres) * 100);

  return (
    <>
      <Box sx={{ display: 'grid', gridTemplateColumns: 'repeat(auto-fit, minmax(150px, 1fr))', gap: 2 }}>
        {FIGURES.map(([figure, color]) => (
          <MainCard key={figure} contentSX={{ padding: 2 }}>
            <Typography variant="body2" sx={{ color: 'text.secondary' }}>
              {text(`genres.${figure}`)}
            </Typography>
            <Typography variant="h3" component="p" color={color}>
              {isLoading ? <Skeleton width="60%" /> : formatNumber(statistics[figure])}
            </Typography>
          </MainCard>
        ))}
      </Box>
      {total > 0 && (
        <Alert severity="info" variant="border">
          <strong>{text('genres.potential', { percent })}</strong> {text('genres.potential.count', { total })}
        </Alert>
      )}
    </>
  );
}
