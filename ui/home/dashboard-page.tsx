/*
 * Loads the dashboard's figures for a time range and decides which of four views to show: a
 * placeholder, an error, an invitation to add folders, or the full dashboard. The range is kept
 * here because two sides need it: the hook that fetches the figures, and the insights section, in
 * which the user changes it. The sections receive the queries ready made.
 */
import LibraryMusicOutlined from '@mui/icons-material/LibraryMusicOutlined';
import Alert from '@mui/material/Alert';
import Box from '@mui/material/Box';
import Button from '@mui/material/Button';
import Stack from '@mui/material/Stack';
import { useState } from 'react';
import { useNavigate } from 'react-router';
import type { TimeRange } from '../../common/home';
import { PageMessage } from '../kit/answers/page-message';
import { MainCard } from '../kit/cards/main-card';
import { PageHeader } from '../kit/page/page-header';
import { useText } from '../locales/use-text';
import { analytics } from '../services/analytics';
import { DashboardPlaceholder } from './dashboard-placeholder';
import { LibraryHealth } from './library-health';
import { LibraryInsights } from './library-insights';
import { ReleaseNotesBanner } from './release-notes-banner';
import { useDashboardAnalytics } from './use-dashboard-analytics';

/** The home page: what the library is made of, and what it lacks. */
export default function DashboardPage() {
  const text = useText();
  const [range, setRange] = useState<TimeRange>('30d');
  const { queries, isLoading, error } = useDashboardAnalytics(range);

  // The order matters: loading and failure are dealt with first, so that the later check judges a
  // settled answer.
  if (isLoading) return <DashboardPlaceholder />;
  if (error) return <Alert severity="error">{text('dashboard.failed')}</Alert>;
  // Only a count of exactly 0 means an empty library; a count that is still undefined does not
  // lead to the invitation.
  if (queries.totalTracks.data === 0) return <EmptyLibrary />;
  return (
    <>
      <PageHeader title={text('dashboard')} description={text('dashboard.description')} />
      <ReleaseNotesBanner />
      <Stack sx={{ gap: 3, paddingBottom: 4 }}>
        <LibraryHealth queries={queries} />
        <LibraryInsights queries={queries} range={range} onRangeChange={setRange} />
      </Stack>
    </>
  );
}

/**
 * Stands in for the whole dashboard, page header included, which is why its message carries the h1
 * heading itself. The release notes are shown here too.
 */
function EmptyLibrary() {
  const text = useText();
  const navigate = useNavigate();
  const addFolders = () => {
    analytics.logDashboardMetricClick('add_music_folders');
    void navigate('/music/manage-folders');
  };
  return (
    <>
      {/* Clear of the controls in the window's header, which stand beside a page's title elsewhere. */}
      <Box sx={{ marginTop: { lg: 6 } }}>
        <ReleaseNotesBanner />
      </Box>
      <MainCard sx={{ margin: 'auto', maxWidth: 480 }}>
        <PageMessage
          icon={<LibraryMusicOutlined />}
          title={text('dashboard.empty')}
          heading="h1"
          explanation={text('dashboard.empty.explanation')}
        >
          <Button variant="contained" onClick={addFolders}>
            {text('dashboard.add-folders')}
          </Button>
        </PageMessage>
      </MainCard>
    </>
  );
}
