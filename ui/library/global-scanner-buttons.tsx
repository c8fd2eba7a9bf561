/*
 * Offers one button that starts a scan through the library scan store and reflects its progress.
 * The store's state decides label, icon, tooltip and whether the button can be pressed; the result
 * of the scan goes to `tellUnread` when it has ended.
 */
import RadarRounded from '@mui/icons-material/RadarRounded';
import SyncRounded from '@mui/icons-material/SyncRounded';
import Button, { type ButtonProps } from '@mui/material/Button';
import Tooltip from '@mui/material/Tooltip';
import { formatDateTime } from '../kit/values/format-date';
import { useText } from '../locales/use-text';
import { useLibraryScanStore } from './library-scan-store';
import { useUnreadNotice } from './use-unread-notice';

/** Starts a scan of the whole library, and shows how far a running one has come. */
export function GlobalScannerButtons({ sx, ...button }: ButtonProps) {
  const text = useText();
  const { scanning, overallProgress, lastScanTime } = useLibraryScanStore((state) => state.libraryScanProgress);
  const startLibraryScan = useLibraryScanStore((state) => state.startLibraryScan);
  const tellUnread = useUnreadNotice();
  // Stands after the hooks, which React needs in the same order on every render.
  if (!globalThis.RendererBridge) return null;

  const time = lastScanTime ? formatDateTime(lastScanTime, 'medium') : text('never');
  // The span gives the tooltip something to listen to, since a disabled button fires no pointer
  // events. The caller's `sx` is merged last, and its other props can replace those set here.
  return (
    <Tooltip title={scanning ? text('scan-library.running') : text('scan-library.tooltip', { time })}>
      <span>
        <Button
          variant="contained"
          startIcon={scanning ? <SyncRounded /> : <RadarRounded />}
          disabled={scanning}
          onClick={() => void startLibraryScan().then(tellUnread)}
          sx={[
            { whiteSpace: 'nowrap', minWidth: 150, fontVariantNumeric: 'tabular-nums' },
            scanning && {
              animation: 'scanner-pulse 2s infinite',
              '@keyframes scanner-pulse': { '50%': { opacity: 0.7 } },
            },
            ...(Array.isArray(sx) ? sx : [sx]),
          ]}
          {...button}
        >
          {scanning ? text('scan-library.progress', { percent: overallProgress }) : text('scan-library')}
        </Button>
      </span>
    </Tooltip>
  );
}
