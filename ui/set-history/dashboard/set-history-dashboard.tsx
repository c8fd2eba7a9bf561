/*
 * Lays out the dashboard of the set history in two steps: first the header, the banner, the
 * filters, the headline numbers and the recent sets, then the cards below them. No data passes
 * through here, as the cards get no props. The only state is the deferred flag that holds the
 * lower cards back.
 */
import AutorenewRounded from '@mui/icons-material/AutorenewRounded';
import Box from '@mui/material/Box';
import Button from '@mui/material/Button';
import Stack from '@mui/material/Stack';
import { useDeferredValue } from 'react';
import { Link } from 'react-router';
import { PageHeader } from '../../kit/page/page-header';
import { useText } from '../../locales/use-text';
import { ForgottenSongsTeaser, RecentlyRetiredCard } from '../track-lists/dropped-tracks-cards';
import { MissingFromLibraryCard } from '../track-lists/missing-from-library-card';
import { FirstTimePlaysCard, OpenersAndClosers, TopTracksCard } from '../track-lists/played-tracks-cards';
import { FilterBar } from './filter-bar';
import { HeadlineStatCards } from './headline-stat-cards';
import { RangeBreakdownCharts } from './range-breakdown-charts';
import { RecentSetsTable } from './recent-sets-table';
import { SetHistoryImportBanner } from './set-history-import-banner';
import { SetSimilarityCard } from './set-similarity-card';
import { SetsByMonthHeatmap } from './sets-by-month-heatmap';
import { WindowHarmonicCard } from './window-harmonic-card';

/** Half of the time that the page takes to appear would go into cards far below. */
const DRAWN_IN_SIGHT = { contentVisibility: 'auto', containIntrinsicSize: 'auto 500px' };

/** What the DJ played, where, how often, and what they forgot. */
export default function SetHistoryDashboard() {
  const text = useText();
  // The first screenful is asked for and drawn first. What lies below follows while the user looks at it.
  const isRestDue = useDeferredValue(true, false);
  // On the first render useDeferredValue gives its second argument, false, and then React renders
  // again in the background with true. As the value never changes afterwards, the lower cards stay
  // once they are there. The 500px in the section style is the height assumed for a section until
  // the browser has drawn it and remembers its real one.
  return (
    <>
      <PageHeader description={text('set-history.description')}>
        <Button variant="outlined" component={Link} to="/music/set-history/rotation" startIcon={<AutorenewRounded />}>
          {text('rotation')}
        </Button>
      </PageHeader>
      <Stack sx={{ gap: 2, paddingBottom: 4, '& > section': DRAWN_IN_SIGHT }}>
        <SetHistoryImportBanner />
        <FilterBar />
        <HeadlineStatCards />
        <RecentSetsTable />
        {isRestDue && <Rest />}
      </Stack>
    </>
  );
}

/**
 * Returns a fragment, not a wrapping element, so that its cards become direct children of the
 * stack. Its gap and its '& > section' rule reach only those, which is why the two cards inside
 * the Box are not matched by the rule.
 */
function Rest() {
  return (
    <>
      <RangeBreakdownCharts />
      <TopTracksCard />
      <FirstTimePlaysCard />
      <OpenersAndClosers />
      <ForgottenSongsTeaser />
      <RecentlyRetiredCard />
      <MissingFromLibraryCard />
      <SetsByMonthHeatmap />
      <Box sx={{ display: 'grid', gridTemplateColumns: { xs: '1fr', lg: '2fr 1fr' }, gap: 2 }}>
        <SetSimilarityCard />
        <WindowHarmonicCard />
      </Box>
    </>
  );
}
