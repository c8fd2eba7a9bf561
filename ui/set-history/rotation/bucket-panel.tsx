/*
 * Shows one rotation bucket as a card whose header opens and closes a table of its tracks. The
 * panel holds the open state and mounts the table, or a message for an empty bucket, only while it
 * is open. The table gives each track a row id, builds its columns from the current texts, and
 * leads to the track's history on a row click.
 */
import ButtonBase from '@mui/material/ButtonBase';
import Typography from '@mui/material/Typography';
import { useMemo, useState } from 'react';
import { useNavigate } from 'react-router';
import type { RotationBucketRow, RotationStatus } from '../../../common/played-tracks';
import { ListMessage } from '../../kit/answers/list-message';
import { ExpandIcon } from '../../kit/icons/expand-icon';
import { BaseTable } from '../../kit/table/base-table';
import type { TableColumn } from '../../kit/table/columns';
import { compareNumeric } from '../../kit/table/sorting';
import { TableCard } from '../../kit/table/table-card';
import { TwoLines } from '../../kit/values/two-lines';
import { type Text, useText } from '../../locales/use-text';
import { FamiliarityScore } from '../familiarity';
import { ROTATION_COLORS, ROTATION_ICONS } from '../rotation-chip';
import { trackAge } from '../time/relative-age';
import { trackHistoryAddress } from '../track-lists/track-links';

interface BucketPanelProps {
  /**
   * Without 'none', each name has an icon colour, and ROTATION_COLORS[name] fits the icon in the
   * header.
   */
  name: Exclude<RotationStatus, 'none'>;
  tracks: RotationBucketRow[];
  /** The list may hold only the first of them. */
  total: number;
}

/**
 * The total in the header may exceed the rows at hand: with 100 tracks of 250, the foot of the
 * open panel says that the first 100 are shown. If both numbers are equal, there is no such note.
 */
export function BucketPanel({ name, tracks, total }: BucketPanelProps) {
  const text = useText();
  // Rising tracks start unfolded, the other buckets folded. This is just the first value; later
  // clicks decide.
  const [isOpen, setOpen] = useState(name === 'rising');
  const Icon = ROTATION_ICONS[name];
  return (
    <TableCard>
      <ButtonBase
        aria-expanded={isOpen}
        onClick={() => setOpen(!isOpen)}
        sx={{ display: 'flex', justifyContent: 'start', gap: 2, width: '100%', padding: 2, textAlign: 'start' }}
      >
        <Icon color={ROTATION_COLORS[name]} />
        <div style={{ flexGrow: 1 }}>
          <Typography variant="h5" component="h2">
            {text('rotation.bucket', { name: text(`rotation.${name}`), total })}
          </Typography>
          <Typography variant="body2" sx={{ color: 'text.secondary' }}>
            {text(`rotation.${name}.explanation`)}
          </Typography>
        </div>
        <ExpandIcon isOpen={isOpen} />
      </ButtonBase>
      {isOpen && (tracks.length > 0 ? <BucketTable name={name} tracks={tracks} /> : <None />)}
      {isOpen && total > tracks.length && (
        <Typography variant="caption" component="p" sx={{ padding: 1, textAlign: 'center', color: 'text.secondary' }}>
          {text('rotation.first-shown', { shown: tracks.length, total })}
        </Typography>
      )}
    </TableCard>
  );
}

function None() {
  const text = useText();
  return <ListMessage>{text('rotation.none-in-bucket')}</ListMessage>;
}

function BucketTable({ name, tracks }: Pick<BucketPanelProps, 'name' | 'tracks'>) {
  const text = useText();
  const navigate = useNavigate();
  // The row id comes from the track, so a track may stand only once in a bucket. Memoizing keeps
  // the same array until the tracks change, rather than handing the table new data on each render.
  const rows = useMemo(() => tracks.map((track) => ({ ...track, id: track.trackId })), [tracks]);
  // The headers and cells hold translated words, so the columns are built anew when the text
  // function changes.
  const columns = useMemo(() => buildColumns(text), [text]);
  return (
    <BaseTable
      id={`rotation-${name}`}
      data={rows}
      columns={columns}
      fixedRowHeight={false}
      onRowClick={({ trackId }) => void navigate(trackHistoryAddress(trackId))}
    />
  );
}

type Column = TableColumn<RotationBucketRow & { id: number }>;

function buildColumns(text: Text): Column[] {
  // The three play counts differ in id, header, width and the number they read; sorting by number
  // is common to them.
  const plays = (id: string, header: string, size: number, value: (track: RotationBucketRow) => number): Column => ({
    id,
    header,
    size,
    value,
    sort: compareNumeric,
  });
  return [
    {
      id: 'title',
      header: text('track'),
      size: 280,
      // An empty string falls back just as null does, which ?? would not do.
      cell: ({ title, artist }) => <TwoLines first={title || text('untitled')} second={artist || '—'} />,
    },
    plays('cur', text('rotation.current-plays'), 110, ({ currentPlays }) => currentPlays),
    plays('prior', text('rotation.prior-plays'), 110, ({ priorPlays }) => priorPlays),
    plays('lifetime', text('lifetime'), 100, ({ lifetimePlays }) => lifetimePlays),
    {
      id: 'last',
      header: text('last-played-long-ago'),
      size: 120,
      sort: compareNumeric,
      // Sorts by the moment itself, while the cell shows a worded age. Without a last play the
      // value is undefined.
      value: ({ lastPlayedAt }) => lastPlayedAt?.getTime(),
      cell: ({ lastPlayedAt }) => (
        <Typography variant="inherit" color="textSecondary">
          {text(...trackAge(lastPlayedAt))}
        </Typography>
      ),
    },
    {
      id: 'familiarity',
      header: text('familiarity'),
      size: 90,
      sort: compareNumeric,
      // The column sorts by the bare score, but the cell gets the whole familiarity object.
      value: ({ familiarity }) => familiarity.score,
      cell: ({ familiarity }) => <FamiliarityScore {...familiarity} />,
    },
  ];
}
