import type { Feature } from '../feature';

/** Record pools: their sites, accounts, searches and downloads, and the wishlist that is searched for there. */
export class DjPoolServices implements Feature {
  readonly name = 'DJ Pools';

  setupHandlers(): void {}
}
