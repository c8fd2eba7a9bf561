/*
 * Puts the cards about the make-up of the library into one section and hands each its query.
 * Nothing is waited for here, so the section and its title stand at once. The time range belongs
 * to the caller and goes to the newest additions alone.
 */
import type { TimeRange } from '../../common/home';
import { useText } from '../locales/use-text';
import { BpmDistributionCard } from './bpm-distribution-card';
import { CamelotWheelCard } from './camelot-wheel-card';
import { DashboardSection } from './dashboard-section';
import { EraBreakdownCard } from './era-breakdown-card';
import { FileFormatBreakdownCard } from './file-format-breakdown-card';
import { LibraryDurationCard } from './library-duration-card';
import { NewestAdditionsCard } from './newest-additions-card';
import type { DashboardQueries } from './use-dashboard-analytics';

interface LibraryInsightsProps {
  queries: DashboardQueries;
  /**
   * Must be the range that `useDashboardAnalytics` was given, or the selector would name another
   * period than the figures cover.
   */
  range: TimeRange;
  onRangeChange: (range: TimeRange) => void;
}

export function LibraryInsights({ queries, range, onRangeChange }: LibraryInsightsProps) {
  const text = useText();
  return (
    <DashboardSection title={text('dashboard.insights')} columns={2} minWidth={400}>
      <NewestAdditionsCard query={queries.newestAdditions} range={range} onRangeChange={onRangeChange} />
      <LibraryDurationCard query={queries.libraryDuration} />
      <EraBreakdownCard query={queries.eraBreakdown} />
      <CamelotWheelCard query={queries.keyDistribution} missingKeys={queries.missingKeys.data?.missing} />
      <BpmDistributionCard query={queries.bpmDistribution} />
      <FileFormatBreakdownCard query={queries.fileFormatBreakdown} />
    </DashboardSection>
  );
}
