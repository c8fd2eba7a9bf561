import Skeleton from '@mui/material/Skeleton';
import Stack from '@mui/material/Stack';
import { DashboardSection } from './dashboard-section';

const FIGURES = ['a', 'b', 'c'];
const CHARTS = ['a', 'b', 'c', 'd'];

/** As high as the page that takes its place, so that the user stays where they were in it. */
export function DashboardPlaceholder() {
  return (
    <Stack aria-busy sx={{ gap: 3, paddingBottom: 4 }}>
      <div>
        <Skeleton width={200} height={56} />
        <Skeleton width={280} />
      </div>
      <DashboardSection title={<Skeleton width={140} />} columns={3} minWidth={180}>
        {FIGURES.map((figure) => (
          <Skeleton key={figure} variant="rounded" height={220} />
        ))}
      </DashboardSection>
      <DashboardSection title={<Skeleton width={140} />} columns={2} minWidth={400}>
        {CHARTS.map((chart) => (
          <Skeleton key={chart} variant="rounded" height={340} />
        ))}
        <Skeleton variant="rounded" height={500} sx={{ gridColumn: '1 / -1' }} />
      </DashboardSection>
    </Stack>
  );
}
