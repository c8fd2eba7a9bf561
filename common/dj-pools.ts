/** Record pools: web sites that DJs download their music from. */
export interface DjPoolEvents {
  /** The user clicked the notice that a wanted track was found. */
  'dj:pools:wishlist:navigate': undefined;
}
