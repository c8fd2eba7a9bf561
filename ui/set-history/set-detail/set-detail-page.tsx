/*
 * Shows one set, chosen by the id in the route. The page component asks for the session detail and
 * lets Answer draw the waiting and failed states; once data is there, SetDetail spreads it over
 * the header, metrics, charts and track table. The time zone and the duration text are worked out
 * once in SetDetail and passed down, so the parts that receive them agree. SetTypeControl and
 * HarmonicMixingCard get the set id instead of a piece of the detail.
 */
import Box from '@mui/material/Box';
import Stack from '@mui/material/Stack';
import { useParams } from 'react-router';
import type { SessionDetail } from '../../../common/set-history';
import { Answer } from '../../kit/answers/answer';
import { PageHeader } from '../../kit/page/page-header';
import { useText } from '../../locales/use-text';
import { useSessionDetail } from '../set-history-queries';
import { formatSetDuration } from '../time/durations';
import { useHomeTimeZone } from '../time/use-home-time-zone';
import { formatZoneRange, pickTimeZone } from '../time/zone-time';
import { BpmJourneyChart } from './bpm-journey-chart';
import { HarmonicMixingCard } from './harmonic-mixing-card';
import { RenameSetButton } from './rename-set-button';
import { SeratoSession } from './serato-session';
import { SetEraChart, SetGenreChart } from './set-content-charts';
import { SetMetricsGrid } from './set-metrics-grid';
import { SetTrackTable } from './set-track-table';
import { SetTypeControl } from './set-type-control';

/** Everything about one set. */
export default function SetDetailPage() {
  const text = useText();
  const { setId = '' } = useParams();
  const query = useSessionDetail(setId);
  // The bare header stands in while there is no data, because SetDetail brings a header of its
  // own. The key makes React mount SetDetail anew for another set, so local state below it, such
  // as the track table's switch, does not carry over.
  return (
    <>
      {!query.data && <PageHeader />}
      <Answer query={query} failure={text('set.failed')} placeholder={600}>
        {(detail) => <SetDetail key={setId} detail={detail} />}
      </Answer>
    </>
  );
}

function SetDetail({ detail }: { detail: SessionDetail }) {
  const text = useText();
  const { summary, metrics, sessionWindow } = detail;
  const { setId, customName, startedAt, endedAt } = summary;
  // The home zone hook runs on every render, even when the venue has a zone, because hooks must
  // not be called conditionally.
  const zone = pickTimeZone(summary.venueTimeZone, useHomeTimeZone());
  const dates = formatZoneRange(startedAt, endedAt, zone);
  // Subtracting the times gives milliseconds, hence the division: 22:00 to 01:30 is 12,600,000 ms,
  // or 12,600 seconds.
  const duration = formatSetDuration((endedAt.getTime() - startedAt.getTime()) / 1000, text);
  // The dates appear here only when a custom name has taken their place in the title. Without one
  // this entry is falsy, and the filter below drops it before joining, so no stray separator is
  // left.
  const description = [
    customName && dates,
    summary.appName ?? text('set.unknown-app'),
    text(`set.kind.${summary.sessionKind}`),
    duration,
    text('set.track-count', { count: summary.trackCount }),
  ];
  return (
    <>
      <PageHeader
        title={customName || dates}
        description={description.filter(Boolean).join(' · ')}
        titleActions={<RenameSetButton setId={setId} customName={customName} dates={dates} />}
      />
      <Stack sx={{ gap: 2, paddingBottom: 4 }}>
        <Stack direction="row" sx={{ alignItems: 'center', flexWrap: 'wrap', columnGap: 3, rowGap: 1 }}>
          <SetTypeControl setId={setId} />
          {sessionWindow && <SeratoSession span={sessionWindow} zone={zone} />}
        </Stack>
        <SetMetricsGrid metrics={metrics} duration={duration} />
        <BpmJourneyChart curve={detail.bpmCurve} />
        <HarmonicMixingCard setId={setId} />
        <Box sx={{ display: 'grid', gridTemplateColumns: { xs: '1fr', sm: '1fr 1fr' }, gap: 2 }}>
          <SetGenreChart genres={detail.genreDistribution} />
          <SetEraChart eras={detail.eraDistribution} />
        </Box>
        <SetTrackTable trackList={detail.trackList} zone={zone} />
      </Stack>
    </>
  );
}
