/*
 * Works out from two pairs of counts whether a playlist is still loading or its songs are still
 * being looked for, and draws one progress circle for it. Each pair becomes a whole percentage,
 * and the percentages together with the two flags decide what is shown. With neither going on it
 * renders nothing, so a caller can leave it mounted all the time.
 */
import CircularProgress from '@mui/material/CircularProgress';
import Paper from '@mui/material/Paper';
import Stack from '@mui/material/Stack';
import Typography from '@mui/material/Typography';
import { FloatingCard, InCardCorner } from '../../kit/cards/floating-card';
import { useText } from '../../locales/use-text';

interface PlaylistProgressCardProps {
  loadedTracks?: number;
  totalTracks?: number;
  /** More pages come by themselves. */
  isAutoLoading?: boolean;
  matchedTracks?: number;
  totalTracksToMatch?: number;
  isMatching?: boolean;
  /** "inline": in the page, while it has nothing else to show. */
  variant?: 'floating' | 'inline';
}

/**
 * A total of zero has no percentage, so the caller says what it means. 45 of 60 gives 75.
 */
const percentOf = (count: number, total: number, ofNothing: number) =>
  total > 0 ? Math.round((count / total) * 100) : ofNothing;

/** Tells how a playlist loads and how its songs are looked for, as long as either goes on. */
export function PlaylistProgressCard(props: PlaylistProgressCardProps) {
  const { loadedTracks = 0, totalTracks = 0, isAutoLoading = false, variant = 'floating' } = props;
  const { matchedTracks = 0, totalTracksToMatch = 0, isMatching = false } = props;
  const text = useText();
  // No tracks expected counts as fully loaded (100), whereas nothing to match counts as 0. Without
  // props both totals are 0 and the card stays hidden.
  const loaded = percentOf(loadedTracks, totalTracks, 100);
  const matched = percentOf(matchedTracks, totalTracksToMatch, 0);
  // With automatic loading the card stays even at 100 percent, as for a source whose total is not
  // known yet.
  const isLoading = loaded < 100 || isAutoLoading;
  // A search that stopped halfway still counts: 30 of 40 is 75, so the card stays although
  // isMatching is false.
  const isFinding = isMatching || (matchedTracks > 0 && matched < 100);
  if (!isLoading && !isFinding) return null;

  // The search takes the circle when both go on. Loading then moves to the small line at the
  // bottom.
  const [percent, count, total] = isFinding
    ? [matched, matchedTracks, totalTracksToMatch]
    : [loaded, loadedTracks, totalTracks];
  const content = (
    <Stack direction="row" sx={{ alignItems: 'center', gap: 2 }}>
      <CircularProgress
        variant="determinate"
        size={32}
        value={percent}
        enableTrackSlot
        aria-label={text(isFinding ? 'playlist.progress.matched.name' : 'playlist.progress.loaded.name', { percent })}
      />
      <div>
        <Typography variant="subtitle2" component="p">
          {text(isFinding ? 'playlist.finding-matches' : 'playlist.loading')}
        </Typography>
        <Typography variant="body2" sx={{ color: 'text.secondary' }}>
          {text('playlist.progress', { count, total })}
        </Typography>
        {isFinding && isLoading && (
          <Typography variant="caption" sx={{ color: 'text.secondary' }}>
            {text('playlist.progress.loaded', { count: loadedTracks, total: totalTracks, percent: loaded })}
          </Typography>
        )}
      </div>
    </Stack>
  );
  if (variant === 'inline') {
    return (
      <Paper variant="outlined" role="status" sx={{ padding: 2 }}>
        {content}
      </Paper>
    );
  }
  return (
    <InCardCorner>
      <FloatingCard sx={{ width: 320 }}>{content}</FloatingCard>
    </InCardCorner>
  );
}
