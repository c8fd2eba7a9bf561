/*
 * Puts the duplicate finder on screen: a button that starts a scan, and below it either the
 * progress or the review of what was found. The choice of filters lives in a store outside the
 * components, so it outlasts the review, which is unmounted during a scan. Where the desktop
 * bridge is absent, a warning takes the place of it all.
 */
import ContentCopyRounded from '@mui/icons-material/ContentCopyRounded';
import Alert from '@mui/material/Alert';
import Button from '@mui/material/Button';
import CircularProgress from '@mui/material/CircularProgress';
import Stack from '@mui/material/Stack';
import Typography from '@mui/material/Typography';
import { create } from 'zustand';
import { onOtherUser } from '../accounts/auth-store';
import { MainCard } from '../kit/cards/main-card';
import { PageHeader } from '../kit/page/page-header';
import { DeletedTracksLink } from '../library/deleted-tracks/deleted-tracks-link';
import { useText } from '../locales/use-text';
import type { ListChoice } from './duplicate-filters';
import { DuplicateReview } from './duplicate-review';
import { ScanProgressPanel } from './scan-progress-panel';
import { useDuplicateScan } from './use-duplicate-scan';

/** Who looks at another screen in between goes on with the same list, until the window closes. */
const useListChoice = create(
  (): ListChoice => ({ status: 'pending', genre: '', search: '', areVersionsTogether: true }),
);
// Registered once, when the module loads, and not tied to a mounted page. The choice goes back to
// its first values, so that one user's search and genre do not carry over to the next.
onOtherUser(() => useListChoice.setState(useListChoice.getInitialState()));

/** Finds tracks that the library has more than once, and lets the user decide which files stay. */
export default function DuplicateDetectionPage() {
  const text = useText();
  // The check stands in a component of its own, so the hooks of the scan never run without the
  // bridge.
  if (globalThis.RendererBridge) return <DuplicateDetection />;
  return (
    <MainCard title={text('duplicates.title')}>
      <Alert severity="warning">{text('duplicates.desktop-only')}</Alert>
    </MainCard>
  );
}

function DuplicateDetection() {
  const text = useText();
  // Until the first progress comes, a running scan shows a spinner instead of the panel.
  const { isScanning, progress, start } = useDuplicateScan();
  const choice = useListChoice();
  return (
    <>
      <PageHeader description={text('duplicates.description')}>
        <Button
          variant="contained"
          loading={isScanning}
          loadingPosition="start"
          startIcon={<ContentCopyRounded />}
          onClick={() => void start()}
        >
          {text(isScanning ? 'duplicates.scanning' : 'duplicates.find')}
        </Button>
        <DeletedTracksLink />
      </PageHeader>
      {!isScanning && <DuplicateReview choice={choice} onChoose={useListChoice.setState} />}
      {isScanning && (
        <MainCard>
          {progress ? (
            <ScanProgressPanel progress={progress} />
          ) : (
            <Stack direction="row" spacing={1.5} sx={{ alignItems: 'center' }}>
              <CircularProgress size={20} />
              <Typography>{text('duplicates.starting')}</Typography>
            </Stack>
          )}
        </MainCard>
      )}
    </>
  );
}
