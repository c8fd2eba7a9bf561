/*
 * Lays out a flagged change of tracks as one row: the track left behind, a red arrow and the track
 * that followed. The row splits the flat transition into its from and to halves and hands each to
 * the same Track layout, so both sides line up.
 */
import ChevronRightRounded from '@mui/icons-material/ChevronRightRounded';
import Box from '@mui/material/Box';
import Stack from '@mui/material/Stack';
import Typography from '@mui/material/Typography';
import type { HarmonicFlaggedTransition } from '../../../common/set-history';
import { CamelotKeyBadge } from '../../kit/values/camelot-key-badge';
import { useText } from '../../locales/use-text';

/** Two tracks that were played one after the other though their keys clash. */
export function FlaggedTransitionRow(transition: HarmonicFlaggedTransition) {
  const { fromTitle, fromArtist, fromKey, fromBpm, toTitle, toArtist, toKey, toBpm } = transition;
  return (
    <Stack direction="row" sx={{ alignItems: 'center', gap: 1, paddingBlock: 1 }}>
      <Track title={fromTitle} artist={fromArtist} musicalKey={fromKey} bpm={fromBpm} />
      <ChevronRightRounded color="error" />
      <Track title={toTitle} artist={toArtist} musicalKey={toKey} bpm={toBpm} />
    </Stack>
  );
}

interface TrackProps {
  title: string | null;
  artist: string | null;
  musicalKey: string;
  bpm: number | null;
}

/**
 * The grid fills in reading order: title and tempo above, artist and key below. Equal flex shares
 * give both tracks the same width, and minWidth 0 lets long titles be cut off instead of pushing
 * the row wider. A tempo of 127.6 shows as 128; null or 0 shows as a dash.
 */
function Track({ title, artist, musicalKey, bpm }: TrackProps) {
  const text = useText();
  return (
    <Box sx={{ flex: '1 1 0', minWidth: 0, display: 'grid', gridTemplateColumns: '1fr auto', columnGap: 2 }}>
      <Typography variant="body2" noWrap>
        {title || text('untitled')}
      </Typography>
      <Typography variant="body2" sx={{ textAlign: 'end' }}>
        {bpm ? Math.round(bpm) : '—'}
      </Typography>
      <Typography variant="caption" noWrap sx={{ color: 'text.secondary' }}>
        {artist || text('set.unknown-artist')}
      </Typography>
      <Typography variant="caption" sx={{ textAlign: 'end' }}>
        <CamelotKeyBadge value={musicalKey} />
      </Typography>
    </Box>
  );
}
