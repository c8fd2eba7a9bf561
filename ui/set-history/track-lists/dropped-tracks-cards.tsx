/*
 * Two cards draw track lists from the set history queries, one of forgotten songs and one of
 * retired ones. Both pass their tracks through one helper that turns lifetime plays into the
 * table's figure, and both carry a link to a screen of their own.
 */
import Button from '@mui/material/Button';
import { useMemo } from 'react';
import { Link } from 'react-router';
import { Answer } from '../../kit/answers/answer';
import { TitledCard } from '../../kit/cards/titled-card';
import { type Text, useText } from '../../locales/use-text';
import { useForgottenTracks, useRotationBuckets } from '../set-history-queries';
import { shuffleForToday } from './daily-shuffle';
import { SetHistoryTrackTable, TABLE_HEIGHT } from './set-history-track-table';

/**
 * Asking for more songs than are shown lets the daily choice vary. With only five candidates, the
 * shuffle could change nothing but their order.
 */
const FORGOTTEN_CANDIDATES = 40;
const FORGOTTEN_SHOWN = 5;
const RETIRED_SHOWN = 50;

/** A few songs that the DJ may have forgotten, others each day. */
export function ForgottenSongsTeaser() {
  const text = useText();
  const query = useForgottenTracks(FORGOTTEN_CANDIDATES);
  const { data } = query;
  // The shuffle works on a copy, so the query's own list keeps its order. While the data is
  // undefined the result is too, and Answer gets no tracks.
  const forToday = useMemo(() => data && shuffleForToday(data).slice(0, FORGOTTEN_SHOWN), [data]);
  return (
    <TitledCard
      title={text('forgotten')}
      help={text('forgotten.teaser-help')}
      action={<SeeAll address="/music/set-history/forgotten" />}
    >
      <Answer query={{ ...query, data: forToday }} placeholder={TABLE_HEIGHT / 2}>
        {(tracks) => (
          <SetHistoryTrackTable
            id="set-history-forgotten-card"
            tracks={tracks.map((track) => withLifetimePlays(track, text))}
            metricHeader={text('lifetime')}
            emptyMessage={text('forgotten.teaser-none')}
          />
        )}
      </Answer>
    </TitledCard>
  );
}

export function RecentlyRetiredCard() {
  const text = useText();
  return (
    <TitledCard
      title={text('recently-retired')}
      help={text('recently-retired.help')}
      action={<SeeAll address="/music/set-history/rotation" />}
    >
      <Answer query={useRotationBuckets(RETIRED_SHOWN)} placeholder={TABLE_HEIGHT}>
        {({ retired }) => (
          <SetHistoryTrackTable
            id="set-history-recently-retired"
            tracks={retired.map((track) => withLifetimePlays(track, text))}
            metricHeader={text('lifetime')}
            emptyMessage={text('recently-retired.none')}
          />
        )}
      </Answer>
    </TitledCard>
  );
}

/**
 * The number is for sorting and the text for reading: 12 lifetime plays give a metricValue of 12
 * and the play-count text for 12.
 */
const withLifetimePlays = <Track extends { lifetimePlays: number }>(track: Track, text: Text) => ({
  ...track,
  metricValue: track.lifetimePlays,
  metricText: text('play-count', { count: track.lifetimePlays }),
});

function SeeAll({ address }: { address: string }) {
  const text = useText();
  return (
    <Button size="small" component={Link} to={address}>
      {text('see-all')}
    </Button>
  );
}
