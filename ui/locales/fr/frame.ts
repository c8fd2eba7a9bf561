/*
 * French labels for two general buttons, spread by index.ts into one flat object with other files.
 * Unprefixed keys like these must stay unique among those files, because a later spread silently
 * replaces an earlier one.
 */
import type english from '../en/frame';

export default {
  cancel: 'Annuler',
  close: 'Fermer',
} satisfies Record<keyof typeof english, string>;
