import type { Crumb, PageMatch, RouteHandle } from './route-handle';

export interface PageTrail {
  page: RouteHandle;
  /** What leads from Home to the page. */
  crumbs: (Crumb & { isCurrent: boolean })[];
  /** The page lies below another one. */
  isNested: boolean;
}

/** What the page header tells of the current page. A screen may bring a trail of its own. */
export function pageTrail(matches: PageMatch[], ownTrail?: Crumb[]): PageTrail {
  const deepest = matches.at(-1);
  const parent = matches.at(-2);
  // An index page without a title of its own goes by its parent's.
  const isUntitledIndex = !about(deepest) && deepest?.pathname === `${parent?.pathname}/`;
  const levels = isUntitledIndex ? matches.slice(0, -1) : matches;
  const page = about(levels.at(-1)) ?? {};

  const given = ownTrail ?? page.breadcrumbs;
  const crumbs = given
    ? given.map((crumb, index) => ({ ...crumb, isCurrent: index === given.length - 1 }))
    : levels.slice(1).flatMap((match) => {
        const { title, titleKey } = about(match) ?? {};
        const isCurrent = match === levels.at(-1);
        // The trail begins at home already.
        const isTold = match.pathname !== '/home' && (title || titleKey);
        return isTold ? [{ title, titleKey, path: match.pathname, isCurrent }] : [];
      });
  return { page, crumbs, isNested: levels.length > 1 };
}

function about(match: PageMatch | undefined): RouteHandle | undefined {
  return match?.loaderData ?? match?.handle;
}
