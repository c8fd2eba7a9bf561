/*
 * Shows how far an update's download has come, as a bar with a percentage and a size text. The
 * size text comes from a hook that is exported too, so it can be used without the bar.
 */
import LinearProgress from '@mui/material/LinearProgress';
import Stack from '@mui/material/Stack';
import Typography from '@mui/material/Typography';
import { useIntl } from 'react-intl';
import type { UpdateDownloadProgress } from '../../common/updates';
import { Percent } from '../kit/values/percent';
import { useText } from '../locales/use-text';

/** The part that has come and the whole, each with one decimal. */
export function useDownloadedSize() {
  const text = useText();
  const { formatNumber } = useIntl();
  // A megabyte is 1024 times 1024 bytes here, so 1,572,864 bytes come out as 1.5 in English.
  const megabytes = (bytes: number) =>
    formatNumber(bytes / 1024 / 1024, { minimumFractionDigits: 1, maximumFractionDigits: 1 });
  return ({ transferred, total }: UpdateDownloadProgress) =>
    text('update.size', { transferred: megabytes(transferred), total: megabytes(total) });
}

/**
 * While progress is null the bar runs without a value and both figures are left out. The bottom
 * line keeps its height, so the layout does not jump when the size appears.
 */
export function DownloadProgress({ label, progress }: { label: string; progress: UpdateDownloadProgress | null }) {
  const downloadedSize = useDownloadedSize();
  return (
    <Stack spacing={0.5}>
      <Stack direction="row" sx={{ justifyContent: 'space-between' }}>
        <Typography variant="caption">{label}</Typography>
        {progress && (
          <Typography variant="caption">
            <Percent value={progress.percent} />
          </Typography>
        )}
      </Stack>
      <LinearProgress
        variant={progress ? 'determinate' : 'indeterminate'}
        value={progress?.percent}
        aria-label={label}
      />
      <Typography variant="caption" sx={{ minHeight: '1.66em' }}>
        {progress && downloadedSize(progress)}
      </Typography>
    </Stack>
  );
}
