/*
 * Shows how many tracks fall into each tempo range as a bar chart. The query is made elsewhere and
 * handed in; Answer passes its data to the function inside, which draws either the bars or, for an
 * empty list, a message.
 */
import type { UseQueryResult } from '@tanstack/react-query';
import type { BpmBucket } from '../../common/home';
import { Answer } from '../kit/answers/answer';
import { ListMessage } from '../kit/answers/list-message';
import { TitledCard } from '../kit/cards/titled-card';
import { Bars } from '../kit/charts/bars';
import { useText } from '../locales/use-text';

export function BpmDistributionCard({ query }: { query: UseQueryResult<BpmBucket[]> }) {
  const text = useText();
  // The buckets are sorted by their lower bound as a number, since sorted as text "100" would come
  // before "90". toSorted returns a copy, which leaves the array in the query's cache as it was.
  return (
    <TitledCard
      title={text('bpm-distribution')}
      help={text('bpm-distribution.help')}
      subtitle={text('bpm-distribution.subtitle')}
    >
      <Answer query={query} placeholder={300}>
        {(buckets) =>
          buckets.length > 0 ? (
            <Bars
              name={text('dashboard.tracks')}
              height={300}
              areLabelsSlanted
              xLabel={text('bpm-distribution.range')}
              yLabel={text('dashboard.track-number')}
              bars={buckets
                .toSorted((one, other) => one.minBpm - other.minBpm)
                .map(({ range, count }) => ({
                  label: range,
                  value: count,
                  text: text('dashboard.track-count', { count }),
                }))}
            />
          ) : (
            <ListMessage>{text('bpm-distribution.none')}</ListMessage>
          )
        }
      </Answer>
    </TitledCard>
  );
}
