/*
 * Draws four charts of what was played, all from one query. `RangeBreakdownCharts` walks through
 * the keys of `CARDS`, and `BreakdownCard` looks up the chart for each and hands it the whole
 * answer, from which the chart takes its own field. A chart with nothing to show gives a message
 * instead. Clicks build an address with `myMusicAddress` and lead to a filtered My Music; the
 * charts report only an index, so each handler looks it up in the very list that was drawn.
 */
import Box from '@mui/material/Box';
import ButtonBase from '@mui/material/ButtonBase';
import Stack from '@mui/material/Stack';
import Typography from '@mui/material/Typography';
import type { ReactNode } from 'react';
import { Link, useNavigate } from 'react-router';
import type { RangeBreakdowns } from '../../../common/set-history';
import { Answer } from '../../kit/answers/answer';
import { ListMessage } from '../../kit/answers/list-message';
import { Placeholder } from '../../kit/answers/placeholder';
import { ShareBar } from '../../kit/cards/share-bar';
import { TitledCard } from '../../kit/cards/titled-card';
import { Bars } from '../../kit/charts/bars';
import { Donut } from '../../kit/charts/donut';
import { decadeName, UNKNOWN_DECADE } from '../../kit/values/decade-name';
import { useText } from '../../locales/use-text';
import { ENERGY_COLORS } from '../energy';
import { useRangeBreakdowns } from '../set-history-queries';
import { myMusicAddress, tempoFilterValue } from './my-music-links';

/**
 * Shared by the placeholders and the least height of the cards, so that the page hardly jumps when
 * the answer arrives.
 */
const CARD_HEIGHT = 330;
const CHART_HEIGHT = 240;
const GENRES_SHOWN = 10;

/**
 * The order of the keys is the order of the cards, and each key is also part of the text keys for
 * title, subtitle and help. The components are function declarations further down, which are
 * hoisted and can be named here already.
 */
const CARDS = {
  bpm: TempoChart,
  energy: EnergyChart,
  genre: TopGenres,
  era: EraChart,
};
type Breakdown = keyof typeof CARDS;

/** What was played, by tempo, energy, genre and decade. Each part leads to its tracks in My Music. */
export function RangeBreakdownCharts() {
  // `Object.keys` is typed as plain strings, hence the cast; it holds as long as `CARDS` is a
  // literal with just these keys.
  const breakdowns = Object.keys(CARDS) as Breakdown[];
  const placeholders = breakdowns.map((name) => <Placeholder key={name} height={CARD_HEIGHT} />);
  return (
    <Answer query={useRangeBreakdowns()} placeholder={<Row>{placeholders}</Row>}>
      {(answer) => (
        <Row>
          {breakdowns.map((name) => (
            <BreakdownCard key={name} name={name} breakdowns={answer} />
          ))}
        </Row>
      )}
    </Answer>
  );
}

const Row = ({ children }: { children: ReactNode }) => (
  <Box sx={{ display: 'grid', gridTemplateColumns: { xs: '1fr', sm: '1fr 1fr', xl: 'repeat(4, 1fr)' }, gap: 2 }}>
    {children}
  </Box>
);

function BreakdownCard({ name, breakdowns }: { name: Breakdown; breakdowns: RangeBreakdowns }) {
  const text = useText();
  // The capital letter matters: JSX would take a lower-case name for an HTML element and not for
  // this variable.
  const Content = CARDS[name];
  return (
    <TitledCard
      title={text(`breakdown.${name}`)}
      subtitle={text(`breakdown.${name}.subtitle`)}
      help={text(`breakdown.${name}.help`)}
      sx={{ minHeight: CARD_HEIGHT }}
    >
      <Content {...breakdowns} />
    </TitledCard>
  );
}

function TempoChart({ bpm }: RangeBreakdowns) {
  const text = useText();
  const navigate = useNavigate();
  // Ranges with a negative start are left out. `filter` makes a new array, so sorting it in place
  // does not reorder the answer that the query shares with other readers.
  const known = bpm.filter(({ minBpm }) => minBpm >= 0).sort((one, other) => one.minBpm - other.minBpm);
  if (known.length === 0) return <ListMessage>{text('breakdown.bpm.none')}</ListMessage>;
  return (
    <Bars
      name={text('plays')}
      areLabelsSlanted
      color="#10b981"
      height={CHART_HEIGHT}
      bars={known.map(({ range, count }) => ({ label: range, value: count, text: text('play-count', { count }) }))}
      onClick={(index) => {
        const range = known[index];
        // A range from 120 to 124 becomes the filter `120-124`; an open one from 140 becomes
        // `140-999`.
        if (range) void navigate(myMusicAddress('byBpmRange', tempoFilterValue(range)));
      }}
    />
  );
}

function EnergyChart({ energy }: RangeBreakdowns) {
  const text = useText();
  const navigate = useNavigate();
  // Bands without plays are dropped before drawing, so the indexes of the slices match `played`
  // and not `energy`.
  const played = energy.filter(({ count }) => count > 0);
  if (played.length === 0) return <ListMessage>{text('breakdown.energy.none')}</ListMessage>;
  return (
    <Donut
      legend="below"
      height={CHART_HEIGHT - 50}
      slices={played.map(({ band, count }) => ({
        label: text(`breakdown.energy.${band}`),
        value: count,
        text: text('play-count', { count }),
        color: ENERGY_COLORS[band],
      }))}
      onClick={(index) => {
        const band = played[index]?.band;
        // The unknown band is drawn as a slice but leads nowhere when clicked.
        if (band && band !== 'unknown') void navigate(myMusicAddress('byEnergy', band));
      }}
    />
  );
}

function TopGenres({ genre }: RangeBreakdowns) {
  const text = useText();
  // Cuts the list in the order of the answer without sorting, so which genres are the top ones is
  // settled before they get here.
  const shown = genre.slice(0, GENRES_SHOWN);
  // Bars are measured against the largest count shown, not the total: counts of 40 and 10 give
  // bars of 100 and 25, while the text beside them shows the percentage from the answer. For an
  // empty list this is -Infinity, which is never used because the next line returns.
  const most = Math.max(...shown.map(({ count }) => count));
  if (shown.length === 0) return <ListMessage>{text('breakdown.genre.none')}</ListMessage>;
  return (
    <Stack sx={{ gap: 0.5 }}>
      {shown.map(({ name, count, percentage }) => (
        <ButtonBase
          key={name}
          component={Link}
          to={myMusicAddress('byGenre', name)}
          sx={{
            display: 'block',
            paddingInline: 0.5,
            borderRadius: 0.5,
            '&:hover': { backgroundColor: 'action.hover' },
          }}
        >
          <Stack direction="row" sx={{ justifyContent: 'space-between', gap: 1 }}>
            <Typography variant="caption" noWrap title={name}>
              {name}
            </Typography>
            <Typography variant="caption" noWrap sx={{ flex: 'none', color: 'text.secondary' }}>
              {text('breakdown.share', { count, percent: percentage })}
            </Typography>
          </Stack>
          <ShareBar value={(count / most) * 100} />
        </ButtonBase>
      ))}
    </Stack>
  );
}

function EraChart({ era }: RangeBreakdowns) {
  const text = useText();
  const navigate = useNavigate();
  if (era.length === 0) return <ListMessage>{text('breakdown.era.none')}</ListMessage>;
  // Bars and click handler both use this sorted list; looking up an index in `era` could open the
  // wrong decade.
  const eras = newestFirst(era);
  return (
    <Bars
      name={text('plays')}
      areLabelsSlanted
      color="#8b5cf6"
      height={CHART_HEIGHT}
      bars={eras.map(({ decade, count }) => ({
        label: decadeName(decade, text),
        value: count,
        text: text('play-count', { count }),
      }))}
      onClick={(index) => {
        const decade = eras[index]?.decade;
        if (decade) void navigate(myMusicAddress('byEra', decade));
      }}
    />
  );
}

function newestFirst(eras: RangeBreakdowns['era']): RangeBreakdowns['era'] {
  // Reads the leading digits, so '1990s' ranks as 1990, and the unknown decade gets 0 to end up
  // last. `parseInt` would make NaN of a name without digits, and the order would no longer be
  // reliable.
  const rank = ({ decade }: { decade: string }) => (decade === UNKNOWN_DECADE ? 0 : Number.parseInt(decade, 10));
  // `toSorted` returns a copy, which leaves the answer of the query in its own order.
  return eras.toSorted((one, other) => rank(other) - rank(one));
}
