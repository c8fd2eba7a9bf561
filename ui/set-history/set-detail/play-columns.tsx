/*
 * Defines the columns of the table of a set's plays, from the play button to the length of each
 * play. Where a column can be sorted, its value gives the raw number, key or title, and its cell
 * turns the same field into what the user reads. The texts and the time zone come in as arguments,
 * since this is a plain function that can't call hooks.
 */
import RepeatRounded from '@mui/icons-material/RepeatRounded';
import Chip from '@mui/material/Chip';
import Typography from '@mui/material/Typography';
import type { TrackMetaRow } from '../../../common/played-tracks';
import { CONTROL_COLUMN, type TableColumn } from '../../kit/table/columns';
import { compareCamelotKeys, compareNumeric } from '../../kit/table/sorting';
import { CamelotKeyBadge } from '../../kit/values/camelot-key-badge';
import { ratingStars } from '../../kit/values/format-track';
import { TwoLines } from '../../kit/values/two-lines';
import type { Text } from '../../locales/use-text';
import { EnergyChip } from '../energy';
import { formatPlayLength } from '../time/durations';
import { formatZoneTime } from '../time/zone-time';
import { SetHistoryPlayButton } from '../track-lists/set-history-play-button';
import type { ListedPlay } from './listed-plays';
import { TransitionChip } from './transition-chip';

/**
 * The play comes from the set's history, the meta from the track's own data; it is undefined for a
 * play without such data.
 */
type PlayRow = ListedPlay & { meta: TrackMetaRow | undefined };
export function playColumns(text: Text, zone: string): TableColumn<PlayRow>[] {
  return [
    {
      ...CONTROL_COLUMN,
      id: 'play',
      size: 52,
      pinned: 'left',
      // The button gets the meta and not the play, so it has to cope with undefined.
      cell: ({ meta }) => <SetHistoryPlayButton track={meta} />,
    },
    {
      id: 'position',
      header: '#',
      size: 48,
      sort: compareNumeric,
      value: ({ position }) => position,
      cell: (play) => <Position {...play} text={text} />,
    },
    {
      id: 'time',
      header: text('play.time'),
      size: 78,
      sort: compareNumeric,
      // The full timestamp keeps the order right past midnight: 00:10 sorts after 23:50 of the
      // evening before, though the cell shows just the time.
      value: ({ playedAt }) => playedAt.getTime(),
      cell: ({ playedAt }) => formatZoneTime(playedAt, zone),
    },
    {
      id: 'deck',
      header: text('play.deck'),
      size: 66,
      sort: compareNumeric,
      value: ({ deckNumber }) => deckNumber,
      // Only null means an unknown deck; a deck 0 would still get its chip.
      cell: ({ deckNumber }) =>
        deckNumber === null ? '—' : <Chip size="small" variant="outlined" label={deckLabel(deckNumber)} />,
    },
    {
      id: 'track',
      header: text('track'),
      size: 240,
      value: ({ title }) => title,
      cell: ({ title, artist }) => <TwoLines first={title || text('untitled')} second={artist || '—'} />,
    },
    {
      id: 'bpm',
      header: text('bpm'),
      size: 56,
      sort: compareNumeric,
      value: ({ bpmAtPlay }) => bpmAtPlay,
      // Rounded for display only: 127.6 reads 128 but sorts as 127.6. Null and 0 both show a dash.
      cell: ({ bpmAtPlay }) => (bpmAtPlay ? Math.round(bpmAtPlay) : '—'),
    },
    {
      id: 'key',
      header: text('track-list.key'),
      size: 56,
      sort: compareCamelotKeys,
      value: ({ camelotKey }) => camelotKey,
      cell: ({ camelotKey }) => <CamelotKeyBadge value={camelotKey} />,
    },
    { id: 'energy', header: text('energy'), size: 72, cell: ({ bpmAtPlay }) => <EnergyChip bpm={bpmAtPlay} /> },
    {
      id: 'rating',
      header: text('rating'),
      size: 92,
      sort: compareNumeric,
      value: ({ meta }) => meta?.rating,
      // A missing meta, a missing rating and a rating of 0 all end in the same dash.
      cell: ({ meta }) =>
        meta?.rating ? (
          <span title={text('play.rating', { rating: meta.rating })} style={{ color: '#f5b301' }}>
            {ratingStars(meta.rating)}
          </span>
        ) : (
          '—'
        ),
    },
    {
      id: 'transition',
      header: text('transition'),
      size: 140,
      // No value or sort here: the transition describes the step from the play listed above, not
      // the track alone.
      cell: ({ transition }) => <TransitionChip kind={transition} />,
    },
    {
      id: 'dur',
      header: text('play.length'),
      size: 84,
      sort: compareNumeric,
      value: ({ playDurationSec }) => playDurationSec,
      cell: ({ playDurationSec }) => (playDurationSec ? formatPlayLength(playDurationSec) : '—'),
    },
  ];
}

/**
 * Decks 1 and 2 become L and R; other numbers stay as they are, so 3 gives "3".
 */
const deckLabel = (deck: number) => ({ 1: 'L', 2: 'R' })[deck] ?? String(deck);

/** The table dims the rows of plays that were only loaded. */
function Position({ position, isPlayed, repeatCount, playOrdinal, text }: ListedPlay & { text: Text }) {
  // A track played once has a count of 1, and so has a play that was only loaded, so neither gets
  // the mark.
  const isRepeat = repeatCount > 1;
  // For a true play data-loaded is undefined and React leaves the attribute out, so a style can go
  // by its mere presence.
  return (
    <Typography
      variant="inherit"
      component="span"
      color={isRepeat ? 'warning' : undefined}
      title={isRepeat ? text('play.repeat', { count: repeatCount, ordinal: playOrdinal }) : undefined}
      data-loaded={!isPlayed || undefined}
    >
      {position}
      {isRepeat && <RepeatRounded sx={{ fontSize: '0.875rem', marginInlineStart: 0.25, verticalAlign: 'middle' }} />}
    </Typography>
  );
}
