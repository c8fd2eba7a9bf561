import type { RouteHandle } from '../../kit/page/route-handle';

/** What the router knows of the page that is shown. */
interface CurrentPage {
  pathname: string;
  handles: (RouteHandle | undefined)[];
}

/** An entry is current on its own page, on the pages below it and on those whose trail leads through it. */
export function isCurrentEntry(url: string, { pathname, handles }: CurrentPage): boolean {
  if (pathname === url || pathname.startsWith(`${url}/`)) return true;
  return handles.some((handle) => handle?.breadcrumbs?.some(({ path }) => path === url));
}
