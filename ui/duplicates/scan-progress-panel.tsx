/*
 * Shows how far a duplicate scan has come, as a heading for the stage, a bar and a row of figures.
 * Everything is derived from the progress passed in; the panel holds no state and asks for
 * nothing. The bar and the percent figure share one value from percentOf, so they cannot disagree.
 */
import LinearProgress from '@mui/material/LinearProgress';
import Stack from '@mui/material/Stack';
import Typography from '@mui/material/Typography';
import { type ReactNode, useId } from 'react';
import { FormattedNumber, useIntl } from 'react-intl';
import type { DuplicateScanProgress } from '../../common/duplicates';
import type { MessageKey } from '../locales/locale';
import { useText } from '../locales/use-text';

/**
 * Partial on purpose: a stage without an entry falls back to the general 'duplicates.processing'
 * heading.
 */
const HEADINGS: Partial<Record<DuplicateScanProgress['stage'], MessageKey>> = {
  clustering: 'duplicates.clustering',
  scanning: 'duplicates.comparing',
  scoring: 'duplicates.scoring',
};

export function ScanProgressPanel({ progress }: { progress: DuplicateScanProgress }) {
  const text = useText();
  const { locale } = useIntl();
  // Ties the bar to the heading as its accessible name. useId keeps the id unique even if the
  // panel is drawn more than once.
  const headingId = useId();
  const { stage, totalTracks, clustersProcessed, totalClusters, duplicatesFound, message } = progress;
  // On a scale of 0 to 100, as LinearProgress expects. The percent style of FormattedNumber
  // multiplies by 100 itself, so the figure below divides first: 25 becomes 0.25 and reads as
  // 25.0% in English.
  const percent = percentOf(progress);

  return (
    <Stack spacing={2}>
      <Typography id={headingId} variant="h5">
        {text(HEADINGS[stage] ?? 'duplicates.processing')}
      </Typography>
      <LinearProgress variant="determinate" value={percent} aria-labelledby={headingId} />
      <Stack direction="row" sx={{ columnGap: 5, rowGap: 1, flexWrap: 'wrap', fontVariantNumeric: 'tabular-nums' }}>
        <Figure name={text('duplicates.tracks')}>
          <FormattedNumber value={totalTracks} />
        </Figure>
        {totalClusters > 0 && (
          <Figure name={text('duplicates.clusters')}>
            <FormattedNumber value={clustersProcessed} /> / <FormattedNumber value={totalClusters} />
          </Figure>
        )}
        <Figure name={text('duplicates.found')} color="warning">
          <FormattedNumber value={duplicatesFound} />
        </Figure>
        <Figure name={text('duplicates.progress')}>
          <FormattedNumber value={percent / 100} style="percent" minimumFractionDigits={1} maximumFractionDigits={1} />
        </Figure>
      </Stack>
      {/* It comes in English. The heading and the figures say the same in the window's language. */}
      {locale === 'en' && message && (
        <Typography variant="body2" color="textSecondary" sx={{ fontStyle: 'italic' }}>
          {message}
        </Typography>
      )}
    </Stack>
  );
}

/** While clusters are compared, they tell the most exactly how far the scan has come. */
function percentOf({ clustersProcessed, totalClusters, progress }: DuplicateScanProgress): number {
  // With 30 of 120 clusters done this gives 25. Without clusters the division would be by zero, so
  // the scan's own progress is used instead.
  return totalClusters > 0 ? (clustersProcessed / totalClusters) * 100 : progress;
}

/**
 * A small caption above a large value. component="p" keeps the look of h5 without adding a heading
 * to the page's outline for each figure.
 */
function Figure({ name, color, children }: { name: string; color?: 'warning'; children: ReactNode }) {
  return (
    <div>
      <Typography variant="caption" color="textSecondary">
        {name}
      </Typography>
      <Typography variant="h5" component="p" color={color}>
        {children}
      </Typography>
    </div>
  );
}
