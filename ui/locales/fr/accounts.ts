/*
 * French texts for the page that refuses access. The English file is imported as a type alone, so
 * it serves the compiler as the list of required keys and adds nothing at run time.
 */
import type english from '../en/accounts';

/**
 * Here the keys are whole English sentences, so rewording one means changing the key in both
 * languages and wherever it is looked up. The {list} in a key is plain text; the one in the value
 * is the placeholder that gets filled.
 */
export default {
  'Access Denied': 'Accès refusé',
  "You don't have the required permissions to access this page.":
    'Vous n’avez pas les autorisations nécessaires pour ouvrir cette page.',
  'Required roles: {list}': 'Rôles requis : {list}',
  'Required permissions: {list}': 'Autorisations requises : {list}',
  'Go Back': 'Retour',
  'Go to Dashboard': 'Aller à l’accueil',
} satisfies Record<keyof typeof english, string>;
