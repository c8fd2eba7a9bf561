/*
 * Draws a small spinner whose tooltip tells how far the reading of the play history has come,
 * taken from two parts of the start-up store.
 */
import CircularProgress from '@mui/material/CircularProgress';
import Tooltip from '@mui/material/Tooltip';
import { useIntl } from 'react-intl';
import { useText } from '../locales/use-text';
import { useStartupStore } from './startup-store';

/** Tells that the play history is still being read, while everything else is ready to use. */
export function HistoryImportIndicator() {
  const text = useText();
  const { formatNumber } = useIntl();
  const isRunning = useStartupStore(({ historyImport }) => historyImport.running);
  const progress = useStartupStore(({ djSyncProgress }) => djSyncProgress);
  // Both must hold: the import runs, and the latest report is about the history. The second test
  // also rules out a missing report before it is taken apart below.
  if (!isRunning || progress?.stage !== 'history') return null;

  const { djAppName, message, playsProcessed = 0, playsTotal = 0, sessionsTotal = 0 } = progress;
  // Counts are shown once a total is known. With playsTotal at 0 the report's message stands in,
  // or a plain reading text if it has none.
  const detail =
    playsTotal > 0
      ? text('history-import.plays', {
          processed: formatNumber(playsProcessed),
          total: formatNumber(playsTotal),
          sessions: formatNumber(sessionsTotal),
        })
      : text(message ? 'startup.dj-sync.now' : 'history-import.reading', { stage: progress.stage, message });
  return (
    <Tooltip title={text('history-import.hint', { program: djAppName, detail })}>
      <CircularProgress size={18} thickness={5} aria-label={text('history-import.label', { program: djAppName })} />
    </Tooltip>
  );
}
