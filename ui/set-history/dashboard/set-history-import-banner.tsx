/*
 * Shows how far a running import of the set history has come, and nothing at other times. The
 * startup store supplies both the flag and the progress, so the banner follows them without state
 * of its own. A percentage is worked out from the counts of plays; until a total is known, the bar
 * runs without a value.
 */
import Alert from '@mui/material/Alert';
import AlertTitle from '@mui/material/AlertTitle';
import LinearProgress from '@mui/material/LinearProgress';
import Stack from '@mui/material/Stack';
import Typography from '@mui/material/Typography';
import { Percent } from '../../kit/values/percent';
import { useText } from '../../locales/use-text';
import { useStartupStore } from '../../startup/startup-store';

/** Tells that more sets are on their way. */
export function SetHistoryImportBanner() {
  const text = useText();
  const isRunning = useStartupStore(({ historyImport }) => historyImport.running);
  const progress = useStartupStore(({ djSyncProgress }) => djSyncProgress);
  // Both conditions are needed, because the progress may be missing or belong to another stage.
  // The hooks stand above this return, as they must run on every render.
  if (!isRunning || progress?.stage !== 'history') return null;

  const { message, playsProcessed: processed = 0, playsTotal: total = 0, sessionsTotal: sessions = 0 } = progress;
  // Undefined means that no total is known, which differs from 0 percent. 150 of 400 plays give
  // 38, and a count beyond the total stays at 100.
  const percent = total > 0 ? Math.min(100, Math.round((processed / total) * 100)) : undefined;
  return (
    <Alert severity="info" sx={{ '& .MuiAlert-message': { flexGrow: 1 } }}>
      <AlertTitle>{text('history-import.title')}</AlertTitle>
      {message || text('history-import.sessions', { sessions })}
      <LinearProgress
        variant={percent === undefined ? 'indeterminate' : 'determinate'}
        value={percent}
        sx={{ marginBlock: 1 }}
      />
      <Stack direction="row" sx={{ justifyContent: 'space-between' }}>
        <Typography variant="caption">
          {percent === undefined
            ? text('history-import.reading-sessions')
            : text('history-import.of-plays', { processed, total })}
        </Typography>
        {percent !== undefined && (
          <Typography variant="caption">
            <Percent value={percent} />
          </Typography>
        )}
      </Stack>
      <Typography variant="caption" sx={{ color: 'text.secondary' }}>
        {text('history-import.background')}
      </Typography>
    </Alert>
  );
}
