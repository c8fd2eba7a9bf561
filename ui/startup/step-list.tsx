/*
 * Draws the start-up steps as a list of rows, one line of figures below them and a bar for the
 * whole. The components keep no state and read no store: what they show comes in through props,
 * apart from the translated texts and the number format. The scan progress is used twice: a row
 * takes its phase to choose a label, and the detail line takes its counts.
 */
import CheckRounded from '@mui/icons-material/CheckRounded';
import FolderOpenRounded from '@mui/icons-material/FolderOpenRounded';
import GraphicEqRounded from '@mui/icons-material/GraphicEqRounded';
import RuleFolderOutlined from '@mui/icons-material/RuleFolderOutlined';
import SystemUpdateAltRounded from '@mui/icons-material/SystemUpdateAltRounded';
import Box from '@mui/material/Box';
import CircularProgress from '@mui/material/CircularProgress';
import IconButton from '@mui/material/IconButton';
import LinearProgress from '@mui/material/LinearProgress';
import Stack from '@mui/material/Stack';
import type { SvgIconProps } from '@mui/material/SvgIcon';
import Tooltip from '@mui/material/Tooltip';
import Typography from '@mui/material/Typography';
import type { ComponentType, ReactNode } from 'react';
import { useIntl } from 'react-intl';
import type { LibraryScanProgress } from '../../common/library';
import type { StartupPhase } from '../../common/shell';
import { Percent } from '../kit/values/percent';
import { useText } from '../locales/use-text';
import type { StartupStep } from './startup-progress';
import type { DjSyncProgressView } from './startup-store';

/**
 * Partial, because a phase may have no icon. The row looks its phase up here and leaves the icon
 * out when it finds none.
 */
const ICONS: Partial<Record<StartupPhase, ComponentType<SvgIconProps>>> = {
  'checking-updates': SystemUpdateAltRounded,
  reconciliation: RuleFolderOutlined,
  'folder-scan': FolderOpenRounded,
  'dj-sync': GraphicEqRounded,
};

export const PROGRESS_WIDTH = 340;

/**
 * Decides the mark at the start of a row: a tick, a spinner or a dot. The three exclude each
 * other, so each row has exactly one mark.
 */
export type StepState = 'complete' | 'current' | 'future';

/** As wide as the bar below it, so that no row moves when its text changes. */
export function StepList({ children }: { children: ReactNode }) {
  return (
    <Box component="ol" sx={{ width: PROGRESS_WIDTH, margin: 0, padding: '0 0 0 48px' }}>
      {children}
    </Box>
  );
}

interface StartupStepRowProps {
  step: StartupStep;
  state: StepState;
  libraryScanProgress: LibraryScanProgress;
  /**
   * Its presence alone makes the folder button appear in the row.
   */
  onManageFolders?: () => void;
}

export function StartupStepRow({ step, state, libraryScanProgress, onManageFolders }: StartupStepRowProps) {
  const text = useText();
  const isCurrent = state === 'current';
  // Reading tags has no row of its own: it only changes the label of the folder scan, and only
  // while that step is current. A finished folder-scan row therefore keeps its usual label even if
  // the scan progress still says 'metadata'.
  const readsTags = isCurrent && step.phase === 'folder-scan' && libraryScanProgress.phase === 'metadata';
  const Icon = ICONS[step.phase];

  // The mark sits in a cell of fixed width, so the icon and the label stay in place when the 6 px
  // dot becomes a 16 px spinner. `aria-current` tells a screen reader what sighted users see from
  // the bold text and the spinner.
  return (
    <Stack
      component="li"
      direction="row"
      spacing={1.5}
      aria-current={isCurrent ? 'step' : undefined}
      sx={{ alignItems: 'center', minHeight: 32, opacity: state === 'future' ? 0.35 : 1 }}
    >
      <Box sx={{ display: 'grid', placeItems: 'center', width: 20 }}>
        {state === 'complete' && <CheckRounded color="success" fontSize="small" />}
        {isCurrent && <CircularProgress size={16} thickness={5} />}
        {state === 'future' && (
          <Box sx={{ width: 6, height: 6, borderRadius: '50%', backgroundColor: 'currentColor' }} />
        )}
      </Box>
      {Icon && <Icon fontSize="small" color={isCurrent ? 'primary' : 'inherit'} />}
      <Typography sx={{ fontWeight: isCurrent ? 'bold' : undefined }}>
        {text(readsTags ? 'startup.metadata-scan' : step.label)}
      </Typography>
      {onManageFolders && (
        <Tooltip title={text('manage-folders')}>
          <IconButton
            size="small"
            aria-label={text('manage-folders')}
            onClick={onManageFolders}
            sx={{ opacity: 0.6, '&:hover, &:focus-visible': { opacity: 1 } }}
          >
            <FolderOpenRounded fontSize="inherit" />
          </IconButton>
        </Tooltip>
      )}
    </Stack>
  );
}

interface ScanDetailLineProps {
  libraryScanProgress: LibraryScanProgress;
  djSyncProgress?: DjSyncProgressView | null;
  /**
   * May be left out where no start-up phase exists. The phase is then derived from the scan
   * itself, and DJ figures cannot appear.
   */
  currentPhase?: StartupPhase;
}

/** One line of figures under the steps. It keeps its height when there is nothing to say. */
export function ScanDetailLine({ libraryScanProgress, djSyncProgress, currentPhase }: ScanDetailLineProps) {
  const text = useText();
  const { formatNumber } = useIntl();

  // Returns an empty string when there is nothing to count. With phase 'folders' and no tracks
  // found, the first test fails and the second returns '', because the phase is not 'metadata'.
  // With phase 'metadata', 120 scanned and 480 in total, both numbers go into the text.
  const scanDetail = () => {
    const { phase, tracksFound, scannedTracks, totalTracks } = libraryScanProgress;
    if (phase === 'folders' && tracksFound > 0) return text('scan.tracks-found', { count: formatNumber(tracksFound) });
    if (phase !== 'metadata' || totalTracks === 0) return '';
    return text('scan.tracks-scanned', { scanned: formatNumber(scannedTracks), total: formatNumber(totalTracks) });
  };
  const djDetail = ({ djAppName, stage, message, ...counts }: DjSyncProgressView) => {
    // Only the history stage with a known total gets play counts. A total of 0 is known and still
    // counts; only undefined falls back to the general text.
    if (stage !== 'history' || counts.playsTotal === undefined)
      return `${djAppName} · ${text('startup.dj-sync.now', { stage, message })}`;
    // The processed plays and the sessions may still be missing when the total is known, and are
    // then shown as 0.
    const plays = text('startup.history-import', {
      processed: formatNumber(counts.playsProcessed ?? 0),
      total: formatNumber(counts.playsTotal),
      sessions: formatNumber(counts.sessionsTotal ?? 0),
    });
    return `${djAppName} · ${plays}`;
  };

  const phase = currentPhase ?? (libraryScanProgress.scanning ? 'folder-scan' : undefined);
  // This chain can end in false, null, undefined or an empty string, which is why the line renders
  // `detail || ''`. The two halves ask for different phases, so an empty scan detail never lets DJ
  // figures through.
  const detail =
    (phase === 'folder-scan' && scanDetail()) || (phase === 'dj-sync' && djSyncProgress && djDetail(djSyncProgress));
  return (
    <Typography
      variant="body2"
      sx={{ minHeight: '1.66em', textAlign: 'center', fontVariantNumeric: 'tabular-nums', opacity: 0.7 }}
    >
      {detail || ''}
    </Typography>
  );
}

/**
 * `value` is a percentage, as LinearProgress counts from 0 to 100 by default: 40 fills two fifths
 * of the bar. The same number is written out below it.
 */
export function OverallProgress({ value }: { value: number }) {
  const text = useText();
  return (
    <Stack spacing={1} sx={{ width: PROGRESS_WIDTH, fontVariantNumeric: 'tabular-nums' }}>
      <LinearProgress variant="determinate" value={value} aria-label={text('startup.progress')} />
      <Typography variant="body2" sx={{ textAlign: 'center' }}>
        <Percent value={value} />
      </Typography>
    </Stack>
  );
}
