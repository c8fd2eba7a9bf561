/*
 * Draws one version of a song as a rounded chip that holds a download button and, if one is handed
 * in, a preview button. The status from outside drives the border, hint, icon and accessible name,
 * while the percentage comes from a hook of its own. A press is ignored only during a download, so
 * a finished or failed version can be fetched again.
 */
import CheckRounded from '@mui/icons-material/CheckRounded';
import DownloadRounded from '@mui/icons-material/DownloadRounded';
import ErrorOutlineRounded from '@mui/icons-material/ErrorOutlineRounded';
import Box from '@mui/material/Box';
import Button from '@mui/material/Button';
import CircularProgress from '@mui/material/CircularProgress';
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
  /**
   * Left undefined when the version has no preview or shares one that the list draws itself; the
   * paddings then change to suit.
   */
  preview: ReactNode;
  onDownload: () => void;
}

/**
 * Palette paths that MUI's sx resolves. A running download has the same edge as an idle chip, and
 * the progress ring tells them apart.
 */
const EDGE = { downloading: 'divider', done: 'success.main', error: 'error.main' };

/** One version of a song: the button that downloads it, and beside it the one that plays it. */
export function VariantChip({ slug, variant, status, preview, onDownload }: VariantChipProps) {
  const text = useText();
  const isDownloading = status === 'downloading';
  // Hooks must run on every render, so an undefined slug, not a skipped call, marks that no
  // download is being followed.
  const percent = useDownloadPercent(isDownloading ? slug : undefined, variant.id);
  const version = variant.variantLabel.trim() || text('pools.download');
  // A missing status counts as idle. The percentage is compared with undefined because 0 is a
  // known value and must still be shown as a number.
  const hint = {
    idle: text('pools.download-version', { version }),
    downloading: percent === undefined ? text('pools.downloading') : text('pools.downloading-percent', { percent }),
    done: text('pools.is-downloaded'),
    error: text('pools.download-again'),
  }[status ?? 'idle'];

  // Once there is a status, the accessible name joins version and hint, since a hint such as the
  // one for 'done' does not name the version.
  return (
    <Box
      data-testid="pool-variant"
      sx={{
        display: 'inline-flex',
        alignItems: 'center',
        minHeight: 32,
        paddingInlineStart: preview ? 0.25 : 0,
        border: 1,
        borderColor: status ? EDGE[status] : 'divider',
        borderRadius: 4,
      }}
    >
      {preview}
      <Tooltip title={hint}>
        <Button
          size="small"
          color="inherit"
          // Disabling it would take the keyboard's place away.
          aria-disabled={isDownloading}
          aria-label={status ? `${text('pools.download-version', { version })}: ${hint}` : hint}
          onClick={() => !isDownloading && onDownload()}
          endIcon={
            <>
              {isDownloading && (
                <CircularProgress
                  size={18}
                  variant={percent === undefined ? 'indeterminate' : 'determinate'}
                  value={percent}
                />
              )}
              {status === 'done' && <CheckRounded color="success" />}
              {status === 'error' && <ErrorOutlineRounded color="error" />}
              {!status && <DownloadRounded color="action" />}
            </>
          }
          sx={{ minHeight: 30, paddingBlock: 0, paddingInline: preview ? 0.5 : 1.25, borderRadius: 4 }}
        >
          <Typography variant="body2" noWrap sx={{ maxWidth: 260, textTransform: 'none' }}>
            {version}
          </Typography>
        </Button>
      </Tooltip>
    </Box>
  );
}
