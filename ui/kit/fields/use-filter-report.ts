import { useEffect } from 'react';
import { analytics } from '../../services/analytics';

/** Reports what a list is filtered by, each time that it is something else. */
export function useFilterReport(screen: string, filter: string, value: string | null | undefined): void {
  useEffect(() => {
    if (value) analytics.logFilterApplied(filter, value, screen);
  }, [screen, filter, value]);
}
