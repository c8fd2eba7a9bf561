import { useMatches } from 'react-router';
import type { MessageKey } from '../../locales/locale';

export interface Crumb {
  /** A text of the window's tables, or the text itself. */
  titleKey?: MessageKey;
  title?: string;
  path: string;
}

/** What a route says about its page. Data that its loader returns may say the same, and then counts more. */
export interface RouteHandle {
  titleKey?: MessageKey;
  title?: string;
  /** The trail after Home, in place of the one that the address gives. */
  breadcrumbs?: Crumb[];
  /** The screen draws its own page header. */
  hideDefaultBreadcrumb?: boolean;
}

export interface PageMatch {
  pathname: string;
  handle?: RouteHandle;
  loaderData?: RouteHandle;
}

/** The routes that lead to the current page, outermost first. */
export function usePageMatches(): PageMatch[] {
  return useMatches() as PageMatch[];
}
