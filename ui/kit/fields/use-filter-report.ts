import { useEffect } from 'react';
import { analytics } from '../../services/analytics';

/** Reports what a list is filtered by, each time that it is chosen: when `choice` is another one. */
export function useFilterReport(
  screen: string,
  filter: string,
  value: string | null | undefined,
  choice: unknown = value,
): void {
  // biome-ignore lint/correctness/useExhaustiveDependencies: also when the same was chosen again
  useEffect(() => {
    if (value) analytics.logFilterApplied(filter, value, screen);
  }, [screen, filter, choice]);
}
