import { DatabaseWorkerService } from '../database/worker/database-worker-service';
import type { Feature } from '../feature';
import type { LibraryServices } from '../library/library-services';
import { setupAccountHandlers } from './accounts/account-handlers';
import { DjPoolRoutingRuleRepository } from './accounts/routing-rule-repository';
import { DjPoolSubscriptionRepository } from './accounts/subscription-repository';
import { CustomDjPoolRepository } from './catalogue/custom-pool-repository';
import { PoolCatalogService } from './catalogue/pool-catalogue';
import { PoolSessionManager } from './sites/pool-session-manager';
import { setupSiteHandlers } from './sites/site-handlers';
import { WishlistLibraryCheck } from './wishlist/library-check';
import { DjPoolWishlistSearchRepository } from './wishlist/search-schedule';
import { setupWishlistHandlers } from './wishlist/wishlist-handlers';
import { WishlistRepository } from './wishlist/wishlist-repository';

/** Record pools: their sites, accounts, searches and downloads, and the wishlist that is searched for there. */
export class DjPoolServices implements Feature {
  readonly name = 'DJ Pools';

  readonly customPools = new CustomDjPoolRepository();
  readonly catalog = new PoolCatalogService(this.customPools);
  readonly subscriptions = new DjPoolSubscriptionRepository();
  readonly routingRules = new DjPoolRoutingRuleRepository();
  readonly sessions = new PoolSessionManager(this);

  readonly wishlist = new WishlistRepository();
  readonly schedule = new DjPoolWishlistSearchRepository();
  readonly libraryCheck: WishlistLibraryCheck;

  constructor({ library }: { library: LibraryServices }) {
    this.libraryCheck = new WishlistLibraryCheck(library.trackMatching, DatabaseWorkerService.getInstance());
  }

  setupHandlers(): void {
    setupAccountHandlers(this);
    setupSiteHandlers(this);
    setupWishlistHandlers(this);
  }

  stop(): Promise<void> {
    return this.sessions.destroy();
  }
}
