/*
 * Gives the French wording for failures of the cloud service, keyed like the English reasons.
 */
import type english from '../../../../common/reasons/cloud';

/**
 * The type compares keys only. A `{status}` misspelt here would still compile, and the number
 * would then be missing from the message.
 */
export default {
  'sign-in-needed': 'Connectez-vous à votre compte pour continuer.',
  'sign-in-refused': 'Votre session n’est plus valable. Reconnectez-vous.',
  'cloud-unreachable': 'Le cloud est injoignable. Cet ordinateur est-il connecté à Internet ?',
  'cloud-unreadable': 'Le cloud a envoyé une réponse que cette version de Harbenlow ne peut pas lire.',
  'cloud-refused': 'Le cloud a refusé la demande ({status}).',
} satisfies Record<keyof typeof english, string>;
