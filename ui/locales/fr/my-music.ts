/*
 * The French label for confirming, held to its English counterpart by type and merged by index.ts.
 */
import type english from '../en/my-music';

export default {
  confirm: 'Confirmer',
} satisfies Record<keyof typeof english, string>;
