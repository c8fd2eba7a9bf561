/*
 * Lists the plays of one track in a table and lets more of them be loaded. One query serves both
 * the answer and the button below it, so the two speak of the same list. The plays then get the id
 * that the rows need, and the columns say how each is sorted and shown, with times in the zone of
 * the venue or else at home.
 */
import Button from '@mui/material/Button';
import { useMemo } from 'react';
import { Link } from 'react-router';
import type { TrackPlayRow } from '../../../common/played-tracks';
import { Answer } from '../../kit/answers/answer';
import { ListMessage } from '../../kit/answers/list-message';
import { TitledCard } from '../../kit/cards/titled-card';
import { BaseTable } from '../../kit/table/base-table';
import type { TableColumn } from '../../kit/table/columns';
import { compareNumeric } from '../../kit/table/sorting';
import { TwoLines } from '../../kit/values/two-lines';
import { type Text, useText } from '../../locales/use-text';
import { LoadMoreButton } from '../load-more-button';
import { setAddress } from '../set-address';
import { useTrackPlayHistory } from '../set-history-queries';
import { formatPlayLength } from '../time/durations';
import { useHomeTimeZone } from '../time/use-home-time-zone';
import { formatDayHeading, formatZoneTimeWithName, pickTimeZone } from '../time/zone-time';

const FETCHED = 50;

/** Every play of the track, the latest first. */
export function PlayHistoryCard({ trackId }: { trackId: number }) {
  const text = useText();
  const query = useTrackPlayHistory(trackId, FETCHED);
  return (
    <TitledCard title={text('play-history')}>
      <Answer query={query} placeholder={300}>
        {(plays) =>
          plays.length > 0 ? (
            <Plays trackId={trackId} plays={plays} />
          ) : (
            <ListMessage>{text('play-history.none')}</ListMessage>
          )
        }
      </Answer>
      <LoadMoreButton source={query} />
    </TitledCard>
  );
}

function Plays({ trackId, plays }: { trackId: number; plays: TrackPlayRow[] }) {
  const text = useText();
  const homeZone = useHomeTimeZone();
  // A play is the unit of a row, so its own id is used; the set's would repeat if a track was
  // played twice in one set. The array stays the same until the plays change.
  const rows = useMemo(() => plays.map((play) => ({ ...play, id: play.playId })), [plays]);
  // The home zone can change after the first render, since the hook gives the system's zone until
  // the preference is known.
  const columns = useMemo(() => buildColumns(text, homeZone), [text, homeZone]);
  return <BaseTable id={`set-history-track-history-${trackId}`} data={rows} columns={columns} fixedRowHeight={false} />;
}

/**
 * Columns that can be sorted give a plain number as their value, apart from what the cell shows.
 * Sorted as text, "10:05" would come before "9:59".
 */
function buildColumns(text: Text, homeZone: string): TableColumn<TrackPlayRow & { id: number }>[] {
  return [
    {
      id: 'when',
      header: text('play.when'),
      size: 260,
      sort: compareNumeric,
      // Rows are ordered by the moment itself, so the local times on show need not run in order
      // when venues lie in different zones.
      value: ({ playedAt }) => playedAt.getTime(),
      cell: ({ playedAt, venueTimeZone }) => {
        const zone = pickTimeZone(venueTimeZone, homeZone);
        return <TwoLines first={formatDayHeading(playedAt, zone)} second={formatZoneTimeWithName(playedAt, zone)} />;
      },
    },
    {
      id: 'pos',
      header: text('play.position'),
      size: 110,
      // Needs both numbers, and a zero counts as missing: a position without the size of its set
      // shows as a dash.
      cell: ({ positionInSet, setTrackCount }) =>
        positionInSet && setTrackCount ? text('play.place', { place: positionInSet, count: setTrackCount }) : '—',
    },
    {
      id: 'bpm',
      header: text('bpm'),
      size: 80,
      sort: compareNumeric,
      value: ({ bpmAtPlay }) => bpmAtPlay,
      // A tempo of zero counts as unknown. Rounding is for show only: 127.6 and 128.4 both read
      // 128 but still sort apart.
      cell: ({ bpmAtPlay }) => (bpmAtPlay ? Math.round(bpmAtPlay) : '—'),
    },
    {
      id: 'dur',
      header: text('play.length'),
      size: 100,
      sort: compareNumeric,
      value: ({ playDurationSec }) => playDurationSec,
      // Here only null is unknown, so a play of zero seconds shows as "0s".
      cell: ({ playDurationSec }) => (playDurationSec === null ? '—' : formatPlayLength(playDurationSec)),
    },
    {
      id: 'deck',
      header: text('play.deck'),
      size: 70,
      sort: compareNumeric,
      value: ({ deckNumber }) => deckNumber,
      cell: ({ deckNumber }) => deckNumber ?? '—',
    },
    {
      id: 'set',
      header: text('set-detail'),
      size: 80,
      // A play that belongs to no set gets a dash. The button is kept out of the tab order, so
      // that the Tab key does not stop at it in row after row.
      cell: ({ setId }) =>
        setId ? (
          <Button size="extraSmall" component={Link} to={setAddress(setId)} tabIndex={-1}>
            {text('play.view-set')}
          </Button>
        ) : (
          '—'
        ),
    },
  ];
}
