import { useEffect } from 'react';
import { useLocation } from 'react-router';
import { analytics } from '../services/analytics';
import { getPageName, getPageTitle } from './page-titles';

/** An address that only redirects is left within this time, and is not counted. */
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
