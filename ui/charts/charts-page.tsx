/*
 * Shows the sample charts as a grid that can be narrowed by a title search and by genres. The
 * charts are read once into state, and filterCharts works out the visible cards anew on each
 * render from the search text and the chosen genres. When nothing passes, a message takes the
 * place of the grid.
 */
import RefreshRounded from '@mui/icons-material/RefreshRounded';
import SettingsOutlined from '@mui/icons-material/SettingsOutlined';
import Autocomplete from '@mui/material/Autocomplete';
import Box from '@mui/material/Box';
import Button from '@mui/material/Button';
import Stack from '@mui/material/Stack';
import TextField from '@mui/material/TextField';
import { useState } from 'react';
import { ErrorBoundary } from '../kit/answers/error-boundary';
import { PageMessage } from '../kit/answers/page-message';
import { SearchField } from '../kit/fields/search-field';
import { PageHeader } from '../kit/page/page-header';
import { useText } from '../locales/use-text';
import { ChartCard } from './chart-card';
import { filterCharts, sampleChartService } from './sample-charts';

const REFRESH_MS = 1000;

/**
 * An error boundary catches what its descendants throw while rendering, so the state and the
 * filtering live in Charts, below it, and not in this component.
 */
export default function ChartsPage() {
  return (
    <ErrorBoundary>
      <Charts />
    </ErrorBoundary>
  );
}

function Charts() {
  const text = useText();
  // getMockCharts builds a new array at each call; the initializer function keeps one list for as
  // long as the component is mounted.
  const [charts] = useState(() => sampleChartService.getMockCharts());
  const [search, setSearch] = useState('');
  const [genres, setGenres] = useState<string[]>([]);
  // Both conditions must hold. With the sample charts, "house" and no genre finds "Warehouse 100"
  // but not "Peak Hour Anthems", whose genre is House while its title lacks the word.
  const found = filterCharts(charts, search, genres);
  return (
    <>
      <PageHeader description={text('charts.description')}>
        <RefreshButton />
        <Button
          variant="outlined"
          startIcon={<SettingsOutlined />}
          onClick={() => console.log('Opening charts settings...')}
        >
          {text('charts.settings')}
        </Button>
      </PageHeader>
      <Stack direction="row" sx={{ alignItems: 'center', gap: 2, flexWrap: 'wrap', marginBottom: 2 }}>
        <SearchField
          className=""
          label={text('charts.search')}
          value={search}
          onChange={({ target }) => setSearch(target.value)}
          onClear={() => setSearch('')}
        />
        <Autocomplete
          multiple
          size="small"
          options={[...new Set(charts.map(({ genre }) => genre))].sort()}
          value={genres}
          onChange={(_event, chosen) => setGenres(chosen)}
          renderInput={(field) => <TextField {...field} placeholder={text('charts.genres')} />}
          slotProps={{ chip: { size: 'small' } }}
          sx={{ minWidth: 200 }}
        />
      </Stack>
      {found.length > 0 ? (
        <Box
          sx={{
            display: 'grid',
            gridTemplateColumns: { xs: '1fr', sm: 'repeat(2, 1fr)', md: 'repeat(3, 1fr)', lg: 'repeat(4, 1fr)' },
            gap: 2,
            paddingBottom: 4,
          }}
        >
          {found.map((chart) => (
            <ChartCard key={chart.id} chart={chart} />
          ))}
        </Box>
      ) : (
        <PageMessage title={text('charts.none')} explanation={text('charts.none.advice')} />
      )}
    </>
  );
}

/**
 * A component of its own, so that switching isRefreshing renders the button again and not the
 * whole grid.
 */
function RefreshButton() {
  const text = useText();
  const [isRefreshing, setRefreshing] = useState(false);
  const refresh = () => {
    console.log('Refreshing charts...');
    setRefreshing(true);
    // The button is disabled while it is loading, so a second click cannot start another timer
    // before this one ends.
    setTimeout(() => setRefreshing(false), REFRESH_MS);
  };
  return (
    <Button
      variant="outlined"
      loading={isRefreshing}
      loadingPosition="start"
      startIcon={<RefreshRounded />}
      onClick={refresh}
    >
      {text(isRefreshing ? 'charts.refreshing' : 'charts.refresh')}
    </Button>
  );
}
