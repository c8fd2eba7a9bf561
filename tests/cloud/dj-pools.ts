/*
 * Answers record pool requests from one `KnownPools` object, which the handlers read and change in
 * place. What a request posts is appended to its arrays, so later requests see it, and so does
 * whoever else holds the object. A recipe or search that is not there is refused with 404.
 */
import type { SessionProbeConfig } from '../../common/dj-pools';
import type { PoolSearchCacheEntry, RecipeReport, ServerRecipe } from '../../ui/dj-pools/pool-cloud';
import { Refused, type Routes, signedIn } from './routes';

/** What the cloud knows of record pools. */
export interface KnownPools {
  /** By pool, how it is searched today. */
  recipes: Record<string, ServerRecipe>;
  probes: { slug: string; sessionProbe: SessionProbeConfig }[];
  /** What users have found, for others. */
  searches: PoolSearchCacheEntry[];
  reports: RecipeReport[];
}

export function poolRoutes(known: KnownPools): Routes {
  return {
    'GET /dj-pools/session-probes': (request) => signedIn(request) && known.probes,
    'GET /dj-pools/:slug/recipe/active': (request) => {
      signedIn(request);
      const recipe = known.recipes[request.params.slug ?? ''];
      if (!recipe) throw new Refused(404);
      return recipe;
    },
    'GET /dj-pools/:slug/search-cache': ({ params, query }) => {
      // Posting never replaces an entry, so of two for the same song the later one counts. A query
      // without artist or title gives null, which equals no string, and ends in the 404 below.
      const found = known.searches.findLast(
        ({ slug, artist, title }) =>
          slug === params.slug && artist === query.get('artist') && title === query.get('title'),
      );
      if (!found) throw new Refused(404);
      return found;
    },
    'POST /dj-pools/:slug/search-cache': ({ params, body }) => {
      known.searches.push({ slug: params.slug, ...body });
    },
    'POST /dj-pools/recipe-reports': ({ body }) => ({ id: known.reports.push(body) }),
  };
}
