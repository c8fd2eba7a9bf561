/*
 * Describes the columns of the table of forgotten tracks, the last of which holds two buttons for
 * each row. The buttons only report the id of the track through callbacks, so saving and asking
 * for confirmation are left to the caller. The columns that hold numbers or dates give raw values
 * to compareNumeric, whatever wording their cells show.
 */
import BlockRounded from '@mui/icons-material/BlockRounded';
import SnoozeRounded from '@mui/icons-material/SnoozeRounded';
import Chip from '@mui/material/Chip';
import type { ForgottenTrackRow } from '../../../common/played-tracks';
import { CellButton } from '../../kit/table/cell-button';
import { CONTROL_COLUMN, type TableColumn } from '../../kit/table/columns';
import { compareNumeric } from '../../kit/table/sorting';
import { TwoLines } from '../../kit/values/two-lines';
import type { Text } from '../../locales/use-text';
import { absence } from '../time/relative-age';

interface Actions {
  onSnooze: (trackId: number) => void;
  onDismiss: (trackId: number) => void;
}

/**
 * The callbacks become part of the columns. A caller that memoises the columns therefore has to
 * keep the callbacks stable too, or name them as dependencies.
 */
export function forgottenColumns(
  text: Text,
  { onSnooze, onDismiss }: Actions,
): TableColumn<ForgottenTrackRow & { id: number }>[] {
  return [
    {
      id: 'track',
      header: text('track'),
      size: 320,
      // An empty title or artist is replaced as well, not only a missing one.
      cell: ({ title, artist }) => <TwoLines first={title || text('untitled')} second={artist || '—'} />,
    },
    {
      id: 'status',
      header: text('status'),
      size: 90,
      // Whatever is not retired is shown as cold, so a further status would need a case of its own
      // here.
      cell: ({ rotationStatus }) =>
        rotationStatus === 'retired' ? (
          <Chip size="small" variant="outlined" color="error" label={text('rotation.retired')} />
        ) : (
          <Chip size="small" variant="outlined" color="warning" label={text('forgotten.cold')} />
        ),
    },
    {
      id: 'last',
      header: text('last-played-long-ago'),
      size: 110,
      sort: compareNumeric,
      // Undefined when there is no last play, which leaves the place of such a track to
      // compareNumeric.
      value: ({ lastPlayedAt }) => lastPlayedAt?.getTime(),
      // The result of absence is the whole list of arguments for text, hence the spread.
      cell: ({ lastPlayedAt }) => text(...absence(lastPlayedAt)),
    },
    {
      id: 'lifetime',
      header: text('lifetime'),
      size: 90,
      sort: compareNumeric,
      value: ({ lifetimePlays }) => lifetimePlays,
    },
    {
      id: 'familiarity',
      header: text('familiarity'),
      size: 100,
      sort: compareNumeric,
      value: ({ familiarity }) => familiarity.score,
      cell: ({ familiarity }) => text('familiarity.of-hundred', { score: familiarity.score }),
    },
    {
      ...CONTROL_COLUMN,
      id: 'actions',
      size: 90,
      pinned: 'right',
      cell: ({ trackId }) => (
        <>
          <CellButton title={text('forgotten.snooze')} onClick={() => onSnooze(trackId)}>
            <SnoozeRounded className="cell-icon" />
          </CellButton>
          <CellButton title={text('forgotten.dismiss-hint')} onClick={() => onDismiss(trackId)}>
            <BlockRounded className="cell-icon" color="error" />
          </CellButton>
        </>
      ),
    },
  ];
}
