import Link from '@mui/material/Link';
import Stack from '@mui/material/Stack';
import Typography from '@mui/material/Typography';
import type { ReactNode } from 'react';
import { useDjPreferencesStore } from '../../dj/dj-preferences-store';
import { useText } from '../../locales/use-text';
import { usePlayerMarkers } from '../markers/player-markers';
import { CoachMark } from './coach-mark';
import { CueSlots } from './cue-slots';
import { LoopRow } from './loop-row';
import { railStyle } from './rail-style';

/** Under the waveform: sets, plays and edits the cue points and loops of the track. */
export function CueRail() {
  const text = useText();
  const { track, error, refetch } = usePlayerMarkers();
  const djAppSlug = useDjPreferencesStore(({ selectedDjApp }) => selectedDjApp);

  if (!djAppSlug) return <RailNote>{text('rail.no-program')}</RailNote>;
  if (track?.dbTrackId === undefined) return <RailNote>{text('rail.not-in-library')}</RailNote>;
  if (error) {
    return (
      <RailNote>
        {text('rail.not-read')}{' '}
        <Link component="button" variant="caption" onClick={() => void refetch()} sx={{ verticalAlign: 'baseline' }}>
          {text('retry')}
        </Link>
      </RailNote>
    );
  }
  return (
    // Another track or program begins with its first bank and without a loop that is half made.
    <Stack key={`${track?.id} ${djAppSlug}`} spacing={0.75} sx={railStyle}>
      <CueSlots />
      <LoopRow />
      <CoachMark />
    </Stack>
  );
}

function RailNote({ children }: { children: ReactNode }) {
  return (
    <Typography variant="caption" component="p" sx={{ color: 'text.secondary', paddingBottom: 0.75 }}>
      {children}
    </Typography>
  );
}
