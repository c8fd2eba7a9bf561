import LinearProgress from '@mui/material/LinearProgress';
import Stack from '@mui/material/Stack';
import Typography from '@mui/material/Typography';
import type { UpdateDownloadProgress } from '../../common/updates';

/** Both sizes with one decimal, in the unit that file managers call MB. */
export function downloadedSize({ transferred, total }: UpdateDownloadProgress): string {
  const megabytes = (bytes: number) => (bytes / 1024 / 1024).toFixed(1);
  return `${megabytes(transferred)} MB / ${megabytes(total)} MB`;
}

export function DownloadProgress({ label, progress }: { label: string; progress: UpdateDownloadProgress | null }) {
  return (
    <Stack spacing={0.5}>
      <Stack direction="row" sx={{ justifyContent: 'space-between' }}>
        <Typography variant="caption">{label}</Typography>
        {progress && <Typography variant="caption">{Math.round(progress.percent)}%</Typography>}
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
