/*
 * Puts the record pool feature together and hands itself to the handler setups, which reach its
 * parts through it. Searches run on the sessions, downloads on the searches, and a router built
 * from the routing rules and the library goes to the downloads. After construction, setupHandlers
 * registers the handlers and starts the background work; stop ends the sessions.
 */
import type { Feature } from '../feature';
import { inBackground } from '../in-background';
import type { LibraryServices } from '../library/library-services';
import { setupAccountHandlers } from './accounts/account-handlers';
import { DjPoolRoutingRuleRepository } from './accounts/routing-rule-repository';
import { DjPoolSubscriptionRepository } from './accounts/subscription-repository';
import { CustomDjPoolRepository } from './catalogue/custom-pool-repository';
import { PoolCatalogService } from './catalogue/pool-catalogue';
import { OutputRouter } from './downloads/output-router';
import { VariantDownloads } from './downloads/variant-downloads';
import type { PreviewPool } from './pool-previews';
import { PoolSearches } from './search/pool-searches';
import { setupSearchHandlers } from './search/search-handlers';
import { PoolSessionManager } from './sites/pool-session-manager';
import { setupSiteHandlers } from './sites/site-handlers';

/** Record pools: their sites, accounts, searches and downloads. */
export class DjPoolServices implements Feature {
  readonly name = 'DJ Pools';

  /**
   * Fields are set from top to bottom, before the body of the constructor runs. The catalogue
   * needs customPools and the searches need the sessions, so each has to stand below what it uses.
   */
  readonly customPools = new CustomDjPoolRepository();
  readonly catalog = new PoolCatalogService(this.customPools);
  readonly subscriptions = new DjPoolSubscriptionRepository();
  readonly routingRules = new DjPoolRoutingRuleRepository();
  /**
   * Receives this object half built: searches and downloads are still undefined here, so the
   * manager's constructor cannot use them.
   */
  readonly sessions = new PoolSessionManager(this);
  readonly searches = new PoolSearches(this.sessions);
  readonly downloads: VariantDownloads;

  constructor({ library }: { library: LibraryServices }) {
    const router = new OutputRouter(this.routingRules, library);
    this.downloads = new VariantDownloads({ searches: this.searches, router, library });
  }

  setupHandlers(): void {
    setupAccountHandlers(this);
    setupSiteHandlers(this);
    setupSearchHandlers(this);
    // The import is dynamic, so that the authoring tools are loaded in development only.
    if (import.meta.env.DEV) {
      inBackground('loading the tools for recipes', async () => {
        const { setupAuthoringHandlers } = await import('./authoring/authoring-handlers');
        setupAuthoringHandlers(this);
      });
    }
    inBackground('deleting interrupted downloads', () => this.downloads.prepare());
  }

  /** From where the window may play previews. Some pools play theirs to signed-in visitors only. */
  previewPools(): PreviewPool[] {
    // Where sessionGatedAudio is not set, the spread adds nothing, and fetchSignedIn is absent
    // rather than undefined.
    return this.catalog.getAllPools().map(({ slug, recipe }) => ({
      slug,
      hosts: recipe.allowedNavigationHosts,
      previewHosts: recipe.previewHosts ?? [],
      ...(recipe.previewResolve?.sessionGatedAudio && { fetchSignedIn: this.#fetchAsVisitorOf(slug) }),
    }));
  }

  stop(): Promise<void> {
    return this.sessions.destroy();
  }

  #fetchAsVisitorOf(slug: string): typeof fetch {
    return async (input, init) => {
      const headers = new Headers(init?.headers);
      // The session is looked up at each request and not when the list of pools is made, so
      // listing them opens no session from here.
      const { site } = this.sessions.getSession(slug);
      // The visitor's headers are worked out for the address asked for, and replace the caller's
      // headers of the same name. They go into a copy, so the caller's init stays unchanged.
      for (const [name, value] of Object.entries(await site.visitorHeaders(String(input)))) headers.set(name, value);
      return fetch(input, { ...init, headers });
    };
  }
}
