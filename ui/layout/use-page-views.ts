import { useLocation } from 'react-router';
import { useAfterPause } from '../kit/use-after-pause';
import { analytics } from '../services/analytics';
import { getPageName, getPageTitle } from './page-titles';

/** An address that only redirects is left within this time, and is not counted. */
const SETTLE_MS = 100;

/** Titles the window after each page and counts the view. */
export function usePageViews(): void {
  const { pathname } = useLocation();

  useAfterPause([pathname], SETTLE_MS, () => {
    document.title = getPageTitle(pathname);
    analytics.logPageView(getPageName(pathname), pathname, document.title);
  });
}
