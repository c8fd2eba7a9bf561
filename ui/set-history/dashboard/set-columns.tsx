/*
 * Describes the columns of a table of sets, each with a heading, a width, a value and a cell. The
 * values are plain numbers or strings, while the cells draw formatted text or chips, so that order
 * does not hang on the formatting. Numeric columns bring compareNumeric along for that reason.
 * Where a set lacks an app, hardware, tempo or genres, the cell shows a dash.
 */
import Chip, { type ChipProps } from '@mui/material/Chip';
import Stack from '@mui/material/Stack';
import type { SetKind, SetSummary } from '../../../common/set-history';
import type { TableColumn } from '../../kit/table/columns';
import { compareNumeric } from '../../kit/table/sorting';
import { genreColor } from '../../kit/values/genre-color';
import { TwoLines } from '../../kit/values/two-lines';
import type { Text } from '../../locales/use-text';
import { formatSetDuration } from '../time/durations';
import { formatDayHeading, formatZoneTimeWithName, pickTimeZone } from '../time/zone-time';

const KIND_COLORS: Record<SetKind, ChipProps['color']> = { gig: 'success', prep: 'info', unknown: 'default' };

/**
 * Calls no hooks, so it may run inside useMemo; the texts and the home zone come in as arguments.
 * The rows need an id beside their setId, which the caller adds.
 */
export function setColumns(text: Text, homeZone: string): TableColumn<SetSummary & { id: string }>[] {
  return [
    {
      id: 'date',
      header: text('set.date'),
      size: 245,
      sort: compareNumeric,
      // The instant itself, so that sets played in different time zones keep their true order.
      value: ({ startedAt }) => startedAt.getTime(),
      // Day and time are told in the same zone. With two zones, a set around midnight could get
      // the day of one and the time of the other.
      cell: ({ startedAt, venueTimeZone, customName }) => {
        const zone = pickTimeZone(venueTimeZone, homeZone);
        const time = formatZoneTimeWithName(startedAt, zone);
        return (
          <TwoLines first={formatDayHeading(startedAt, zone)} second={customName ? `${time} · ${customName}` : time} />
        );
      },
    },
    {
      id: 'app',
      header: text('set.dj-app'),
      size: 105,
      value: ({ appName }) => appName,
      cell: ({ appName }) => (appName ? <Chip size="small" label={appName} /> : '—'),
    },
    {
      id: 'kind',
      header: text('set.kind'),
      size: 94,
      // The translated name rather than the raw kind, so that the value agrees with the label of
      // the chip.
      value: ({ sessionKind }) => text(`set.kind.${sessionKind}`),
      cell: ({ sessionKind }) => (
        <Chip size="small" variant="light" color={KIND_COLORS[sessionKind]} label={text(`set.kind.${sessionKind}`)} />
      ),
    },
    {
      id: 'hardware',
      header: text('set.hardware'),
      size: 105,
      value: ({ hardware }) => hardware,
      // An empty string gets the dash too, which ?? would let through.
      cell: ({ hardware }) => hardware || '—',
    },
    {
      id: 'trackCount',
      header: text('set.tracks'),
      size: 125,
      sort: compareNumeric,
      value: ({ trackCount }) => trackCount,
      // One number when no track was repeated. With 40 plays of 38 different tracks, both numbers
      // go into the text.
      cell: ({ trackCount, uniqueTrackCount: unique }) =>
        trackCount === unique ? trackCount : text('set.tracks-unique', { count: trackCount, unique }),
    },
    {
      id: 'duration',
      header: text('duration'),
      size: 70,
      sort: compareNumeric,
      value: ({ durationMin }) => durationMin,
      // The set holds minutes and the formatter is given seconds: 90 becomes 5400.
      cell: ({ durationMin }) => formatSetDuration(durationMin * 60, text),
    },
    {
      id: 'bpm',
      header: text('bpm'),
      size: 145,
      sort: compareNumeric,
      // A set without an average counts as 0, below every real tempo.
      value: ({ bpmAvg }) => bpmAvg ?? 0,
      cell: ({ bpmMin, bpmMax, bpmAvg }) => {
        const range = tempoRange(bpmMin, bpmMax);
        return bpmAvg === null ? range : `${range} ${text('set.average-bpm', { bpm: Math.round(bpmAvg) })}`;
      },
    },
    {
      id: 'topGenres',
      header: text('set.top-genres'),
      size: 196,
      value: ({ topGenres }) => topGenres.map(({ genre }) => genre).join(', '),
      cell: ({ topGenres }) =>
        topGenres.length > 0 ? (
          <Stack direction="row" sx={{ flexWrap: 'wrap', gap: 0.5, paddingBlock: 0.5 }}>
            {topGenres.map(({ genre }) => (
              <Chip key={genre} size="small" variant="outlined" label={genre} sx={{ borderColor: genreColor(genre) }} />
            ))}
          </Stack>
        ) : (
          '—'
        ),
    },
  ];
}

/**
 * Rounds before it compares, so 127.6 and 128.3 give a single 128 rather than the same number
 * twice, while 120.4 and 128 give 120–128. If either end is null, there is no range to tell.
 */
function tempoRange(least: number | null, greatest: number | null): string {
  if (least === null || greatest === null) return '—';
  const [low, high] = [Math.round(least), Math.round(greatest)];
  return low === high ? `${low}` : `${low}–${high}`;
}
