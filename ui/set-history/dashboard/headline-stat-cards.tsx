/*
 * Shows six key figures of the set history from a single query. `Answer` puts placeholders in the
 * same grid until the stats are there, then `Cards` turns them into formatted texts and lays them
 * out in the order of `CARDS`.
 */
import { styled } from '@mui/material/styles';
import Tooltip from '@mui/material/Tooltip';
import Typography from '@mui/material/Typography';
import type { HeadlineStats } from '../../../common/set-history';
import { Answer } from '../../kit/answers/answer';
import { Placeholder } from '../../kit/answers/placeholder';
import { MainCard } from '../../kit/cards/main-card';
import { useText } from '../../locales/use-text';
import { useHeadlineStats } from '../set-history-queries';

/**
 * Sets the order on screen and also forms the text keys, `headline.sets` and `headline.sets.help`
 * for instance, so a new name needs both texts.
 */
const CARDS = ['played', 'plays', 'tracks', 'sets', 'average', 'pace'] as const;
/**
 * The least height of a grid row. Placeholders fill it with their 100%, and without it they would
 * have nothing to measure against; cards with more content can still grow.
 */
const CARD_HEIGHT = 104;

const Row = styled('div')(({ theme }) => ({
  display: 'grid',
  gridTemplateColumns: 'repeat(3, 1fr)',
  [theme.breakpoints.up('md')]: { gridTemplateColumns: 'repeat(6, 1fr)' },
  gridAutoRows: `minmax(${CARD_HEIGHT}px, auto)`,
  gap: 16,
}));

export function HeadlineStatCards() {
  const placeholders = CARDS.map((card) => <Placeholder key={card} height="100%" />);
  return (
    <Answer query={useHeadlineStats()} placeholder={<Row>{placeholders}</Row>}>
      {(stats) => (
        <Row>
          <Cards stats={stats} />
        </Row>
      )}
    </Answer>
  );
}

function Cards({ stats }: { stats: HeadlineStats }) {
  const text = useText();
  const { totalHours, realPlays, totalPlays, uniqueTracks, sets, avgTracksPerSet, avgSetLengthMin, tracksPerHour } =
    stats;
  // With no plays at all the `&&` yields 0 and skips the division, which would give NaN. 45 real
  // plays of 60 give 75.
  const percent = totalPlays && Math.round((realPlays / totalPlays) * 100);
  // The record is keyed by `CARDS`, so a card without a figure does not compile. The optional
  // second text is the small remark below; from 100 hours on, the first card uses a different
  // wording.
  const figures: Record<(typeof CARDS)[number], [figure: string, remark?: string]> = {
    played: [text(totalHours >= 100 ? 'headline.whole-hours' : 'headline.hours', { hours: totalHours })],
    plays: [text('count', { count: realPlays }), text('headline.real-share', { total: totalPlays, percent })],
    tracks: [text('count', { count: uniqueTracks })],
    sets: [text('count', { count: sets })],
    average: [
      text('count.with-decimal', { count: avgTracksPerSet }),
      text('headline.set-length', { minutes: avgSetLengthMin }),
    ],
    pace: [text('count.with-decimal', { count: tracksPerHour })],
  };
  return CARDS.map((card) => {
    const [figure, remark] = figures[card];
    return (
      <Tooltip key={card} title={text(`headline.${card}.help`)} arrow>
        <MainCard contentSX={{ padding: 2 }} sx={{ cursor: 'help' }}>
          <Typography variant="body2" sx={{ color: 'text.secondary' }}>
            {text(`headline.${card}`)}
          </Typography>
          <Typography variant="h3" component="p">
            {figure}
          </Typography>
          {remark && (
            <Typography variant="caption" sx={{ color: 'text.secondary' }}>
              {remark}
            </Typography>
          )}
        </MainCard>
      </Tooltip>
    );
  });
}
