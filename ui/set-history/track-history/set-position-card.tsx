/*
 * Shows at which point of a set the track tends to be played: a sentence with the average, then a
 * bar of plays for each tenth of a set. Without any appearances a message takes the place of the
 * chart, while the sentence stays.
 */
import Typography from '@mui/material/Typography';
import { FormattedMessage } from 'react-intl';
import type { TrackPositionDistribution } from '../../../common/played-tracks';
import { ListMessage } from '../../kit/answers/list-message';
import { TitledCard } from '../../kit/cards/titled-card';
import { Bars } from '../../kit/charts/bars';
import { useText } from '../../locales/use-text';

export function SetPositionCard({ positions }: { positions: TrackPositionDistribution }) {
  const text = useText();
  // The average is in percent and goes into the sentence as a fraction, 40 as 0.4. The buckets are
  // drawn as they come: one left out would have no bar, not an empty one.
  const { buckets, avgProgressPct, totalAppearances, sets } = positions;
  return (
    <TitledCard title={text('set-position')} help={text('set-position.help')}>
      <Typography variant="body2" sx={{ color: 'text.secondary' }}>
        <FormattedMessage
          id="set-position.average"
          values={{
            share: avgProgressPct / 100,
            sets,
            // Called by react-intl for the part that the message marks with b, so each translation
            // decides which words are bold.
            b: (share) => <strong>{share}</strong>,
          }}
        />
      </Typography>
      {totalAppearances > 0 ? (
        <Bars
          name={text('plays')}
          height={180}
          areLabelsSlanted
          xLabel={text('set-position.decile')}
          yLabel={text('plays-axis')}
          bars={buckets.map(({ decile, count }) => ({
            label: `D${decile}`,
            value: count,
            text: text('play-count', { count }),
          }))}
        />
      ) : (
        <ListMessage>{text('set-position.none')}</ListMessage>
      )}
    </TitledCard>
  );
}
