import CheckRounded from '@mui/icons-material/CheckRounded';
import DownloadRounded from '@mui/icons-material/DownloadRounded';
import ErrorOutlineRounded from '@mui/icons-material/ErrorOutlineRounded';
import Box from '@mui/material/Box';
import CircularProgress from '@mui/material/CircularProgress';
import IconButton from '@mui/material/IconButton';
import Tooltip from '@mui/material/Tooltip';
import Typography from '@mui/material/Typography';
import type { ReactNode } from 'react';
import type { PoolSearchVariant } from '../../../common/dj-pool-recipes';
import { useText } from '../../locales/use-text';
import type { VariantDownloadStatus } from '../track-downloads';
import { useDownloadPercent } from '../use-download-percent';

interface VariantChipProps {
  slug: string;
  variant: PoolSearchVariant;
  status: VariantDownloadStatus | undefined;
  preview: ReactNode;
  onDownload: () => void;
}

const EDGE = { downloading: 'divider', done: 'success.main', error: 'error.main' };

/** One version of a song, with the button that downloads it. */
export function VariantChip({ slug, variant, status, preview, onDownload }: VariantChipProps) {
  const text = useText();
  const isDownloading = status === 'downloading';
  const percent = useDownloadPercent(isDownloading ? slug : undefined, variant.id);
  const version = variant.variantLabel.trim() || text('pools.download');
  const hint = {
    idle: text('pools.download-version', { version }),
    downloading: percent === undefined ? text('pools.downloading') : text('pools.downloading-percent', { percent }),
    done: text('pools.is-downloaded'),
    error: text('pools.download-again'),
  }[status ?? 'idle'];

  return (
    <Box
      data-testid="pool-variant"
      sx={{
        display: 'inline-flex',
        alignItems: 'center',
        gap: 0.25,
        minHeight: 32,
        paddingInline: preview ? 0.25 : 1.25,
        paddingInlineEnd: 0.25,
        border: 1,
        borderColor: status ? EDGE[status] : 'divider',
        borderRadius: 4,
      }}
    >
      {preview}
      <Typography variant="body2" noWrap sx={{ maxWidth: 260 }} title={version}>
        {version}
      </Typography>
      <Tooltip title={hint}>
        <span>
          <IconButton
            size="small"
            // Disabling it would take the keyboard's place away.
            aria-disabled={isDownloading}
            aria-label={status ? `${text('pools.download-version', { version })}: ${hint}` : hint}
            onClick={() => !isDownloading && onDownload()}
          >
            {isDownloading && (
              <CircularProgress
                size={16}
                variant={percent === undefined ? 'indeterminate' : 'determinate'}
                value={percent}
              />
            )}
            {status === 'done' && <CheckRounded fontSize="inherit" color="success" />}
            {status === 'error' && <ErrorOutlineRounded fontSize="inherit" color="error" />}
            {!status && <DownloadRounded fontSize="inherit" />}
          </IconButton>
        </span>
      </Tooltip>
    </Box>
  );
}
