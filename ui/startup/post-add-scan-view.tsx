/*
 * Shows the progress of a scan that began after start-up, and lets the user add more folders
 * meanwhile. Reports come from the library scan store, while folders added here go to
 * scanNewFolders of the start-up store.
 */
import Stack from '@mui/material/Stack';
import Typography from '@mui/material/Typography';
import { useState } from 'react';
import { useLibraryScanStore } from '../library/library-scan-store';
import { useText } from '../locales/use-text';
import { AddFolderButton } from './add-folder-button';
import { FolderList } from './folder-list';
import { useStartupStore } from './startup-store';
import { OverallProgress, ScanDetailLine, StartupStepRow, StepList, type StepState } from './step-list';

/** Folders were added after start-up: their scan covers the window. */
export function PostAddScanView() {
  const text = useText();
  const scan = useLibraryScanStore((state) => state.libraryScanProgress);
  const scanNewFolders = useStartupStore((state) => state.scanNewFolders);

  // The report of an earlier scan says nothing about this one.
  const [earlier] = useState(scan);
  // Compares objects, not values: a finished report that was already there on mount is not
  // counted, so the bar starts at 0 and not at its old 100. A running scan counts in either case.
  const isReported = scan.scanning || (scan.phase === 'complete' && scan !== earlier);
  const progress = isReported ? scan.overallProgress : 0;
  // Progress of 0 without a running scan means that this one has not reported yet, hence 'future'.
  const state = (): StepState => {
    if (scan.scanning) return 'current';
    return progress > 0 ? 'complete' : 'future';
  };
  return (
    <Stack spacing={2} sx={{ alignItems: 'center', width: 400, maxWidth: '90vw' }}>
      <Typography component="h1" variant="h4">
        {text('post-add-scan.title')}
      </Typography>
      <FolderList maxHeight={180} />
      <AddFolderButton size="small" onAdded={(ids) => void scanNewFolders(ids)} />
      <StepList>
        <StartupStepRow
          step={{ phase: 'folder-scan', label: 'startup.folder-scan' }}
          state={state()}
          libraryScanProgress={scan}
        />
      </StepList>
      <ScanDetailLine libraryScanProgress={scan} />
      <OverallProgress value={Math.min(100, progress)} />
    </Stack>
  );
}
