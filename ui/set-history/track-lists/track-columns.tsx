/*
 * Builds the columns for the track tables of the set history. A row's names and figure come with
 * the list and show at once, while tempo, key, year and the like are read from meta, which is
 * undefined until the details are fetched, so their cells have to cope without it. Sorting goes by
 * a column's value and not by the cell that is drawn, which may be rounded, worded or decorated.
 */
import Chip from '@mui/material/Chip';
import Stack from '@mui/material/Stack';
import Typography from '@mui/material/Typography';
import type { NamedTrack, RotationStatus, TrackMetaRow } from '../../../common/played-tracks';
import { type CellValue, CONTROL_COLUMN, type TableColumn } from '../../kit/table/columns';
import { compareCamelotKeys, compareNumeric } from '../../kit/table/sorting';
import { CamelotKeyBadge } from '../../kit/values/camelot-key-badge';
import type { Text } from '../../locales/use-text';
import { EnergyChip } from '../energy';
import { RotationChip } from '../rotation-chip';
import { trackAge } from '../time/relative-age';
import { SetHistoryPlayButton } from './set-history-play-button';
import { SetHistoryTrackMenu } from './set-history-track-menu';

/** A track in a list, with the one figure that the list is about. */
export interface ListedTrack extends NamedTrack {
  /**
   * One track with a rank is enough to give the whole table its # column.
   */
  rank?: number;
  rotationStatus?: RotationStatus;
  /** What the figure is sorted by. */
  metricValue: number;
  metricText: string;
}

/**
 * The id repeats trackId for the table's sake.
 */
export type TrackRow = ListedTrack & { id: number; meta: TrackMetaRow | undefined };

/**
 * The table works out both flags from all the tracks it is given, not from the page in view.
 */
interface ListKind {
  metricHeader: string;
  metricWidth: number;
  isRanked: boolean;
  hasRotation: boolean;
}

/**
 * Anything falsy becomes a dash, zero included, so a year or tempo of 0 reads as unknown.
 */
const shown = (value: CellValue) => value || '—';

export function trackColumns(text: Text, list: ListKind): TableColumn<TrackRow>[] {
  // A column that the list does not need leaves false in its place. The filter at the end takes it
  // out, and the others keep their order.
  const columns: (TableColumn<TrackRow> | false)[] = [
    {
      ...CONTROL_COLUMN,
      id: 'play',
      size: 52,
      pinned: 'left',
      cell: ({ meta }) => <SetHistoryPlayButton track={meta} />,
    },
    list.isRanked && { id: 'rank', header: '#', size: 44, sort: compareNumeric, value: ({ rank }) => rank },
    {
      id: 'artist',
      header: text('artist'),
      size: 140,
      value: ({ artist }) => artist,
      // The chip may not shrink, so beside it a long artist name is cut off instead.
      cell: ({ artist, meta }) =>
        meta?.isDeleted ? (
          <Stack direction="row" sx={{ alignItems: 'center', gap: 0.5 }}>
            <Typography variant="inherit" noWrap>
              {shown(artist)}
            </Typography>
            <Chip
              size="small"
              variant="outlined"
              color="error"
              label={text('track-list.deleted')}
              sx={{ flexShrink: 0 }}
            />
          </Stack>
        ) : (
          shown(artist)
        ),
    },
    {
      id: 'title',
      header: text('title'),
      size: 170,
      value: ({ title }) => title,
      cell: ({ title }) => title || text('untitled'),
    },
    {
      id: 'bpm',
      header: text('bpm'),
      size: 52,
      sort: compareNumeric,
      // An unknown tempo sorts as 0, below the real ones. A tempo of 127.6 shows as 128 but is
      // sorted by its exact number.
      value: ({ meta }) => meta?.bpm ?? 0,
      cell: ({ meta }) => shown(meta?.bpm && Math.round(meta.bpm)),
    },
    {
      id: 'key',
      header: text('track-list.key'),
      size: 48,
      sort: compareCamelotKeys,
      value: ({ meta }) => meta?.camelotKey,
      cell: ({ meta }) => <CamelotKeyBadge value={meta?.camelotKey} />,
    },
    {
      id: 'year',
      header: text('year'),
      size: 60,
      sort: compareNumeric,
      value: ({ meta }) => meta?.year ?? 0,
      cell: ({ meta }) => shown(meta?.year),
    },
    {
      id: 'genre',
      header: text('genre'),
      size: 110,
      value: ({ meta }) => meta?.genre,
      cell: ({ meta }) => shown(meta?.genre),
    },
    { id: 'energy', header: text('energy'), size: 72, cell: ({ meta }) => <EnergyChip bpm={meta?.bpm} /> },
    {
      id: 'lastPlayed',
      header: text('last-played'),
      size: 92,
      sort: compareNumeric,
      // A track without a last play counts as 0, which places it before all dates since 1970.
      value: ({ meta }) => meta?.lastPlayedAt?.getTime() ?? 0,
      cell: ({ meta }) => text(...trackAge(meta?.lastPlayedAt)),
    },
    list.hasRotation && {
      id: 'rotation',
      header: text('rotation'),
      size: 100,
      // A missing status and 'none' look the same, as a dimmed dash.
      cell: ({ rotationStatus = 'none' }) =>
        rotationStatus === 'none' ? <span className="dimmed">—</span> : <RotationChip status={rotationStatus} />,
    },
    {
      id: 'metric',
      header: list.metricHeader,
      size: list.metricWidth,
      sort: compareNumeric,
      value: ({ metricValue }) => metricValue,
      cell: ({ metricText }) => <strong>{metricText}</strong>,
    },
    {
      ...CONTROL_COLUMN,
      id: 'actions',
      size: 52,
      pinned: 'right',
      // The menu gets the fetched details once they are there. Until then the row's own fields
      // supply the id and the names.
      cell: ({ meta, ...track }) => <SetHistoryTrackMenu track={meta ?? track} />,
    },
  ];
  return columns.filter((column) => column !== false);
}
