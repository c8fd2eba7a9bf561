/*
 * Gives the French wording for failures around the Brivora account, keyed like the English
 * reasons.
 */
import type english from '../../../../common/reasons/events';

/**
 * Type the blank before "?" as an ordinary one: `withFirmBlanks` makes it unbreakable when the
 * French tables are loaded.
 */
export default {
  'brivora-not-connected': 'Brivora n’est pas connecté. Connectez votre compte.',
  'brivora-expired': 'La session Brivora a expiré. Reconnectez votre compte.',
  'brivora-unreachable': 'Brivora est injoignable. Cet ordinateur est-il connecté à Internet ?',
  'brivora-unreadable': 'Brivora a envoyé une réponse que cette version de Harbenlow ne sait pas lire.',
  'brivora-code-refused': 'Ce code n’est pas valable ou a expiré.',
} satisfies Record<keyof typeof english, string>;
