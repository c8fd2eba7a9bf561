/*
 * Holds the shape of the home page with a heading and two sections of grey boxes. They sit in the
 * same `DashboardSection` grid as the real cards, so they wrap with the window by the same rules.
 */
import Stack from '@mui/material/Stack';
import { Placeholder } from '../kit/answers/placeholder';
import { DashboardSection } from './dashboard-section';

/**
 * The entries are just React keys; how many there are decides how many boxes are drawn.
 */
const FIGURES = ['a', 'b', 'c'];
const CHARTS = ['a', 'b', 'c', 'd'];

/** As high as the page that takes its place, so that the user stays where they were in it. */
export function DashboardPlaceholder() {
  return (
    <Stack aria-busy sx={{ gap: 3, paddingBottom: 4 }}>
      <div>
        <Placeholder variant="text" width={200} height={56} />
        <Placeholder variant="text" width={280} />
      </div>
      <DashboardSection title={<Placeholder variant="text" width={140} />} columns={3} minWidth={180}>
        {FIGURES.map((figure) => (
          <Placeholder key={figure} height={220} />
        ))}
      </DashboardSection>
      <DashboardSection title={<Placeholder variant="text" width={140} />} columns={2} minWidth={400}>
        {CHARTS.map((chart) => (
          <Placeholder key={chart} height={340} />
        ))}
        <Placeholder height={500} style={{ gridColumn: '1 / -1' }} />
      </DashboardSection>
    </Stack>
  );
}
