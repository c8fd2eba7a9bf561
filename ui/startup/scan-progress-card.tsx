/*
 * Follows the library scan store and shows a card for as long as a scan runs. The title and the
 * overall share are the same in every phase; below them stands a part for the folder phase or one
 * for the metadata phase, both fed with the same report. Other phases get the bar alone.
 */
import RadarRounded from '@mui/icons-material/RadarRounded';
import Button from '@mui/material/Button';
import Chip from '@mui/material/Chip';
import Stack from '@mui/material/Stack';
import Tooltip from '@mui/material/Tooltip';
import Typography from '@mui/material/Typography';
import { FormattedNumber } from 'react-intl';
import type { LibraryScanProgress } from '../../common/library';
import { FloatingCard } from '../kit/cards/floating-card';
import { ShareBar } from '../kit/cards/share-bar';
import { Percent } from '../kit/values/percent';
import { useLibraryScanStore } from '../library/library-scan-store';
import { useText } from '../locales/use-text';

/** Shows a running library scan in the corner of the window. */
export function ScanProgressCard() {
  const text = useText();
  const scan = useLibraryScanStore((state) => state.libraryScanProgress);
  // Even a finished report at 100 percent hides the card, since only the scanning flag counts.
  if (!scan.scanning) return null;

  return (
    <FloatingCard>
      <Stack spacing={1.5}>
        <Stack direction="row" spacing={1} sx={{ alignItems: 'center' }}>
          <RadarRounded color="primary" fontSize="small" />
          <Typography variant="subtitle1" sx={{ flexGrow: 1 }}>
            {text('scan.title')}
          </Typography>
          <Typography variant="body2">
            <Percent value={scan.overallProgress} />
          </Typography>
        </Stack>
        <ShareBar value={scan.overallProgress} />
        {scan.phase === 'folders' && <FolderPhase scan={scan} />}
        {scan.phase === 'metadata' && scan.totalTracks > 0 && <MetadataPhase scan={scan} />}
      </Stack>
    </FloatingCard>
  );
}

/**
 * Covers two stretches of work: finding files, and checking the known ones for changes. The second
 * can be cut short by the user.
 */
function FolderPhase({ scan }: { scan: LibraryScanProgress }) {
  const text = useText();
  // This is the store's action; the flag of the same name in the report tells whether the skip has
  // taken effect. Once the flag is set, the button goes and a caption takes its place.
  const skipModificationCheck = useLibraryScanStore((state) => state.skipModificationCheck);
  const { tracksFound, scannedFolders, totalFolders, tracksChecked = 0, totalTracksToCheck = 0 } = scan;
  const isChecking = scan.folderSubPhase === 'checking';

  // Checking is tested first, so it also wins in a scan of one specific folder. Otherwise such a
  // scan shows just the tracks found, and a full one adds how many folders are done, such as 2 of
  // 5.
  const [label, detail] = isChecking
    ? [text('scan.checking'), text('scan.checked', { checked: tracksChecked, total: totalTracksToCheck })]
    : scan.isSpecificFolderScan
      ? [text('scan.folder'), text('scan.found-in-folder', { count: tracksFound })]
      : [text('scan.finding'), text('scan.folders', { scannedFolders, totalFolders, tracksFound })];

  return (
    <>
      <Stack direction="row" spacing={1} sx={{ alignItems: 'center' }}>
        <Chip size="small" variant="light" color="primary" label={label} />
        <Typography variant="body2">{detail}</Typography>
      </Stack>
      {isChecking && !scan.skipModificationCheck && (
        <Tooltip title={text('scan.skip-hint')}>
          <Button size="small" sx={{ alignSelf: 'flex-start' }} onClick={() => void skipModificationCheck()}>
            {text('scan.skip')}
          </Button>
        </Tooltip>
      )}
      {scan.skipModificationCheck && <Typography variant="caption">{text('scan.skipped')}</Typography>}
    </>
  );
}

/**
 * Rendered only with totalTracks above 0, so the row never reads "0 / 0".
 */
function MetadataPhase({ scan }: { scan: LibraryScanProgress }) {
  const text = useText();
  const { scannedTracks, totalTracks } = scan;
  return (
    <Stack direction="row" spacing={2} sx={{ justifyContent: 'space-between' }}>
      <Typography variant="body2">{text('scan.tracks')}</Typography>
      <Typography variant="body2">
        <FormattedNumber value={scannedTracks} /> / <FormattedNumber value={totalTracks} />
      </Typography>
    </Stack>
  );
}
