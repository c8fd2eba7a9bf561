import { useEffect } from 'react';
import { useLocation } from 'react-router';
import { analytics } from '../services/analytics';
import { getPageName, getPageTitle } from './page-titles';

/** An address that only leads on is gone before this has passed. */
const SETTLE_MS = 100;

/** Titles the window after each page and counts the view. */
export function usePageViews(): void {
  const { pathname } = useLocation();

  useEffect(() => {
    const timer = setTimeout(() => {
      document.title = getPageTitle(pathname);
      analytics.logPageView(getPageName(pathname), pathname, document.title);
    }, SETTLE_MS);
    return () => clearTimeout(timer);
  }, [pathname]);
}
