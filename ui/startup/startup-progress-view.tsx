/*
 * Shows the steps of start-up with their progress, or the download of a mandatory update in their
 * place. The step number and phase come from the start-up store and the details of the scan from
 * the library scan store; startupProgress joins both into one percentage. While the folder step
 * runs, its row can open the folder dialog, and a folder added there is marked as pending for a
 * scan after start-up.
 */
import SystemUpdateAltRounded from '@mui/icons-material/SystemUpdateAltRounded';
import Box from '@mui/material/Box';
import LinearProgress from '@mui/material/LinearProgress';
import Stack from '@mui/material/Stack';
import Typography from '@mui/material/Typography';
import { useState } from 'react';
import { Percent } from '../kit/values/percent';
import { useLibraryScanStore } from '../library/library-scan-store';
import { useText } from '../locales/use-text';
import { useDownloadedSize } from './download-progress';
import { ManageFoldersDialog } from './manage-folders-dialog';
import { currentStepIndex, STARTUP_STEPS, startupProgress } from './startup-progress';
import { type MandatoryUpdate, useStartupStore } from './startup-store';
import { OverallProgress, PROGRESS_WIDTH, ScanDetailLine, StartupStepRow, StepList } from './step-list';

export function StartupProgressView() {
  const startup = useStartupStore();
  const { currentPhase, stepNumber, djSyncProgress, mandatoryUpdate, setPendingFolderAdds } = startup;
  const libraryScanProgress = useLibraryScanStore((state) => state.libraryScanProgress);
  // Declared above the early return below, as hooks must run in the same order on every render.
  const [isManagingFolders, setIsManagingFolders] = useState(false);

  // The update takes over only during the first phase. Once start-up has moved on, the list of
  // steps is shown even if the update is still marked as required.
  if (mandatoryUpdate.required && currentPhase === 'checking-updates') {
    return <MandatoryUpdateView update={mandatoryUpdate} />;
  }

  // Turns the step number, which counts from 1, into a place in STARTUP_STEPS. Step 3 gives index
  // 2: rows 0 and 1 are complete, row 2 is current and row 3 is still to come. A step number of 0
  // also gives index 0.
  const stepIndex = currentStepIndex(stepNumber);
  const { phase, currentFolderPath } = libraryScanProgress;
  // Yields a path only while folders are being searched. Otherwise the value is one that React
  // renders as nothing, and the minimum height of the line below keeps the layout from jumping.
  const scannedFolder = currentPhase === 'folder-scan' && phase === 'folders' && currentFolderPath;
  return (
    <Stack spacing={2} sx={{ alignItems: 'center' }}>
      <StepList>
        {STARTUP_STEPS.map((step, index) => (
          <StartupStepRow
            key={step.phase}
            step={step}
            state={index < stepIndex ? 'complete' : index === stepIndex ? 'current' : 'future'}
            libraryScanProgress={libraryScanProgress}
            onManageFolders={
              index === stepIndex && step.phase === 'folder-scan' ? () => setIsManagingFolders(true) : undefined
            }
          />
        ))}
      </StepList>
      <Typography
        variant="body2"
        noWrap
        sx={{ width: PROGRESS_WIDTH, minHeight: '1.66em', textAlign: 'center', opacity: 0.5 }}
      >
        {scannedFolder}
      </Typography>
      <ScanDetailLine
        libraryScanProgress={libraryScanProgress}
        djSyncProgress={djSyncProgress}
        currentPhase={currentPhase}
      />
      <OverallProgress value={startupProgress(startup, libraryScanProgress, djSyncProgress)} />
      <ManageFoldersDialog
        open={isManagingFolders}
        onClose={() => setIsManagingFolders(false)}
        onFolderAdded={() => setPendingFolderAdds(true)}
      />
    </Stack>
  );
}

/**
 * Has no button: the user can only watch the download. Until the first progress report the bar
 * stands at 0, and the text says that the download is starting for as long as the total size is
 * missing or 0.
 */
function MandatoryUpdateView({ update: { info, progress } }: { update: MandatoryUpdate }) {
  const text = useText();
  const downloadedSize = useDownloadedSize();
  const percent = progress?.percent ?? 0;

  return (
    <Stack spacing={2} sx={{ alignItems: 'center', width: PROGRESS_WIDTH }}>
      <Stack direction="row" spacing={1} sx={{ alignItems: 'center' }}>
        <SystemUpdateAltRounded color="primary" />
        <Typography variant="h4">{text('update.required')}</Typography>
      </Stack>
      <Typography>{text('update.version-downloading', { version: info?.version ?? text('unknown') })}</Typography>
      <Box sx={{ width: '100%' }}>
        <LinearProgress variant="determinate" value={percent} aria-label={text('update.required')} />
        <Stack
          direction="row"
          sx={{ justifyContent: 'space-between', marginTop: 1, fontVariantNumeric: 'tabular-nums' }}
        >
          <Typography variant="body2">
            {progress?.total ? downloadedSize(progress) : text('update.starting-download')}
          </Typography>
          <Typography variant="body2">
            <Percent value={percent} />
          </Typography>
        </Stack>
      </Box>
      <Typography variant="body2" sx={{ textAlign: 'center', textWrap: 'balance', opacity: 0.7 }}>
        {text('update.restarts-by-itself')}
      </Typography>
    </Stack>
  );
}
