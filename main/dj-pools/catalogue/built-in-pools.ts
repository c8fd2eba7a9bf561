/*
 * Holds the table of record pools known in advance and answers questions about them by slug.
 * Entries state addresses as functions of a PoolSite, because home pages and preview servers come
 * from pool-addresses and may be absent. When the module loads, builtInPools is worked out from
 * the table, without the pools that have no home page. Some lookups read that finished list and
 * others the table itself, so they can differ for a pool that was left out.
 */
import type { PoolSummary } from '../../../common/dj-pool-recipes';
import { homePageOf, previewServerOf } from './pool-addresses';
import { buildPlaceholderRecipe, type PoolRecipeExtras } from './pool-recipes';

/** How a pool's page keeps the token that its downloads need. */
export interface PoolDownloadAuth {
  localStorageKey: string;
  /** Where the token stands in the stored value, which is JSON then. */
  jsonPath?: string;
  header: string;
  /** The word before the token. */
  scheme?: string;
}

interface BuiltInPool {
  /**
   * Also becomes the name of the pool's download folder, so changing it changes where
   * getPoolFolderName points.
   */
  displayName: string;
  /** Leads straight to the results for "{query}". */
  searchUrl?: (site: PoolSite) => string;
  /** Nothing when the pool's previews cannot be played. */
  previews?: (site: PoolSite) => PoolRecipeExtras | undefined;
  /** Its results appear some time after their page has loaded. */
  rendersLate?: boolean;
  downloadAuth?: PoolDownloadAuth;
}

/**
 * Worked out by siteOf from a pool's home page and handed to the functions of its entry.
 */
interface PoolSite {
  /** "https://pool.example", and the same with "www." in front. */
  origin: string;
  wwwOrigin: string;
  hosts: string[];
  /**
   * Undefined when none is known. Entries whose previews depend on it then give no preview
   * settings.
   */
  previewServer: string | undefined;
}

/** In the order in which they are listed. */
const POOLS = new Map<string, BuiltInPool>(
  Object.entries({
    barbangerz: { displayName: 'Barbangerz' },
    'bpm-supreme': { displayName: 'BPM Supreme' },
    'caribbean-music-pool': {
      displayName: 'Caribbean Music Pool',
      // {query} stays in the text as it is here. getPoolSearchUrl fills it in later.
      searchUrl: ({ wwwOrigin }) => `${wwwOrigin}/search?sort=year&dir=desc&from=&to=&s={query}`,
      previews: ({ wwwOrigin, hosts }) => ({
        previewUrlAttribute: 'data-tracks-play',
        previewHosts: hosts,
        previewResolve: {
          method: 'GET',
          urlTemplate: `${wwwOrigin}/track/api/info?id={value}`,
          fileField: 'file',
          contentType: 'application/x-www-form-urlencoded; charset=UTF-8',
          sessionGatedAudio: true,
        },
      }),
    },
    'club-killers': { displayName: 'Club Killers' },
    'country-dj-pool': { displayName: 'Country DJ Pool' },
    'crate-gang': { displayName: 'Crate Gang' },
    'digital-dj-pool': { displayName: 'Digital DJ Pool' },
    'digital-music-pool': { displayName: 'Digital Music Pool' },
    'direct-music-service': {
      displayName: 'Direct Music Service',
      searchUrl: ({ wwwOrigin }) => `${wwwOrigin}/browse/filter?query={query}`,
      previews: ({ wwwOrigin, hosts }) => ({
        previewUrlAttribute: 'data-src',
        previewUrlTemplate: `${wwwOrigin}/stream/{value}.mp3`,
        previewHosts: hosts,
      }),
    },
    djcity: {
      displayName: 'DJ City',
      downloadAuth: { localStorageKey: 'djcity.ac', jsonPath: 'token', header: 'Authorization', scheme: 'JWT' },
    },
    'doing-the-damage': { displayName: 'Doing The Damage' },
    'headliner-music-club': { displayName: 'Headliner Music Club' },
    'heavy-hits': {
      displayName: 'Heavy Hits',
      // Without a preview server there would be no host to put into the two lists, so the settings
      // are left out as a whole.
      previews: ({ origin, previewServer }) =>
        previewServer === undefined
          ? undefined
          : {
              previewResolve: {
                method: 'POST',
                urlTemplate: `${origin}/wp-content/plugins/hh-music/utils/signid.php`,
                bodyTemplate: 'id={value}',
                fileField: 'signedURL',
              },
              previewHosts: [previewServer],
              extraNavigationHosts: [previewServer],
            },
    },
    idjpool: { displayName: 'iDJPool' },
    'late-night-record-pool': { displayName: 'Late Night Record Pool' },
    'latino-music-pool': { displayName: 'Latino Music Pool' },
    'live-dj-service': { displayName: 'Live DJ Service' },
    'mp3-for-djs': { displayName: 'MP3 For DJs' },
    mymp3pool: { displayName: 'MyMP3Pool' },
    'radio-dj-pool': { displayName: 'Radio DJ Pool' },
    'urban-dj-pool': { displayName: 'Urban DJ Pool' },
    xmix: { displayName: 'XMiX' },
    xtendamix: {
      displayName: 'XtendaMix',
      searchUrl: ({ origin }) => `${origin}/videos?genre=&order=artist&years=&keywords={query}`,
      previews: ({ previewServer }) => {
        if (previewServer === undefined) return undefined;
        // Cuts off the first label: "media.pool.example" becomes "pool.example". A name without a
        // dot stays whole, since indexOf then gives -1 and the slice begins at 0.
        const parentDomain = previewServer.slice(previewServer.indexOf('.') + 1);
        return {
          previewSelector: 'img.plinknew',
          previewUrlAttribute: 'title',
          previewUrlTemplate: `https://${previewServer}/preview.php?video={value}`,
          previewHosts: [previewServer, parentDomain],
          extraNavigationHosts: [parentDomain],
        };
      },
      rendersLate: true,
    },
    zipdj: {
      displayName: 'ZIPDJ',
      searchUrl: ({ wwwOrigin }) => `${wwwOrigin}/app/all-tracks?q={query}`,
      // The attribute holds the whole address.
      previews: ({ previewServer }) =>
        previewServer === undefined
          ? undefined
          : { previewUrlAttribute: 'data-trackpath', previewHosts: [previewServer] },
    },
  }),
);

/** The record pools that the application knows by itself, and whose site it can reach. */
export const builtInPools: PoolSummary[] = [...POOLS].flatMap(([slug, { displayName, previews }]) => {
  const homepageUrl = homePageOf(slug);
  const site = siteOf(slug);
  // An empty array makes flatMap drop the pool, while the object below is kept as one entry. The
  // order of the table is kept, as nothing sorts here.
  if (!homepageUrl || !site) return [];
  return { slug, displayName, folderName: displayName, recipe: buildPlaceholderRecipe(homepageUrl, previews?.(site)) };
});

function siteOf(slug: string): PoolSite | undefined {
  const homepageUrl = homePageOf(slug);
  if (!homepageUrl) return undefined;
  const { origin, hostname } = new URL(homepageUrl);
  const bare = hostname.replace(/^www\./, '');
  const wwwOrigin = origin.replace(hostname, `www.${bare}`);
  return { origin, wwwOrigin, hosts: [bare, `www.${bare}`], previewServer: previewServerOf(slug) };
}

export function getPoolBySlug(slug: string): PoolSummary | undefined {
  // Searches the finished list, so a pool of the table without a known home page is not found.
  return builtInPools.find((pool) => pool.slug === slug);
}

/** The name of the folder for a pool's downloads. */
export function getPoolFolderName(slug: string): string {
  // A slug that is not in the list, such as that of a pool the user added, serves as the folder
  // name itself.
  return getPoolBySlug(slug)?.folderName ?? slug;
}

/** The page with the results for a text; nothing for a pool that has no such page. */
export function getPoolSearchUrl(slug: string, query: string): string | undefined {
  // POOLS is a Map, so a slug like "constructor" finds nothing, where a plain object would give an
  // inherited property.
  const searchUrl = POOLS.get(slug)?.searchUrl;
  const site = searchUrl && siteOf(slug);
  // Encoding keeps signs such as & from starting a new parameter. Only the first {query} is
  // replaced, so a searchUrl must hold it just once.
  return site && searchUrl(site).replace('{query}', () => encodeURIComponent(query));
}

/**
 * An unknown slug gives false here, and undefined in the function below.
 */
export const resultsRenderAsync = (slug: string) => POOLS.get(slug)?.rendersLate === true;
export const getPoolDownloadAuth = (slug: string) => POOLS.get(slug)?.downloadAuth;
