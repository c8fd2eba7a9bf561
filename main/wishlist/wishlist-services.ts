import { DatabaseWorkerService } from '../database/worker/database-worker-service';
import type { Feature } from '../feature';
import { WishlistLibraryCheck } from './library-check';
import { DjPoolWishlistSearchRepository } from './search-schedule';
import { setupWishlistHandlers } from './wishlist-handlers';
import { WishlistRepository } from './wishlist-repository';

/** The songs that the user wants to have, and when the record pools are searched for them. The window does that. */
export class WishlistServices implements Feature {
  readonly name = 'Wishlist';

  readonly wishlist = new WishlistRepository();
  readonly schedule = new DjPoolWishlistSearchRepository();
  readonly libraryCheck = new WishlistLibraryCheck(DatabaseWorkerService.getInstance());

  setupHandlers(): void {
    setupWishlistHandlers(this);
  }
}
