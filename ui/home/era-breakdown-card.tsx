/*
 * Draws how many tracks fall in each decade as bars, with a chip below for those that have no
 * year. The card leaves waiting and failure to `Answer`, which calls for `Eras` once there is
 * data. `Eras` then turns the decades into bars, put in order by `newestFirst`.
 */
import Chip from '@mui/material/Chip';
import type { UseQueryResult } from '@tanstack/react-query';
import type { EraBreakdown } from '../../common/home';
import { Answer } from '../kit/answers/answer';
import { ListMessage } from '../kit/answers/list-message';
import { TitledCard } from '../kit/cards/titled-card';
import { Bars } from '../kit/charts/bars';
import { decadeName } from '../kit/values/decade-name';
import { useText } from '../locales/use-text';

export function EraBreakdownCard({ query }: { query: UseQueryResult<EraBreakdown> }) {
  const text = useText();
  return (
    <TitledCard
      title={text('era-breakdown')}
      help={text('era-breakdown.help')}
      subtitle={text('era-breakdown.subtitle')}
    >
      <Answer query={query} placeholder={300}>
        {(breakdown) => <Eras {...breakdown} />}
      </Answer>
    </TitledCard>
  );
}

function Eras({ eras, missingYear, totalTracks }: EraBreakdown) {
  const text = useText();
  // Bars and chip have different wholes. With decades of 30 and 10 tracks, and 10 without a year
  // out of 50, the bars say 75% and 25% of these 40, the chip 20% of the 50.
  const shown = eras.reduce((sum, { count }) => sum + count, 0);
  return (
    <>
      {eras.length > 0 ? (
        <Bars
          name={text('dashboard.tracks')}
          height={300}
          areLabelsSlanted
          xLabel={text('era-breakdown.decade')}
          yLabel={text('dashboard.track-number')}
          bars={newestFirst(eras).map(({ decade, count }) => ({
            label: decadeName(decade, text),
            value: count,
            text: text('dashboard.track-share', { count, percent: (count / shown) * 100 }),
          }))}
        />
      ) : (
        <ListMessage>{text('era-breakdown.none')}</ListMessage>
      )}
      {missingYear > 0 && (
        <Chip
          size="small"
          variant="outlined"
          color="warning"
          label={text('era-breakdown.missing', { count: missingYear, percent: (missingYear / totalTracks) * 100 })}
          sx={{ alignSelf: 'start', marginTop: 1 }}
        />
      )}
    </>
  );
}

/** "Pre-1970s" counts as 1970, and stays behind "1970s". */
function newestFirst(eras: EraBreakdown['eras']): EraBreakdown['eras'] {
  // The match becomes a string first, so ['1970'] gives 1970. No match is null, which gives 0 and
  // so goes last.
  const yearOf = ({ decade }: { decade: string }) => Number(/\d{4}/.exec(decade));
  // Sorts a copy, as the list belongs to the query's cache. Equal years keep the order in which
  // they came.
  return eras.toSorted((one, other) => yearOf(other) - yearOf(one));
}
