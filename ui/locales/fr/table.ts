/*
 * Holds the French texts of the tables: columns, pager, and moving rows by hand.
 */
import type english from '../en/table';

/**
 * `{total, number}` groups the digits of 1234 the French way, while a plain `{count}` prints 1234.
 * `pager.loading` begins with a blank because it follows the range on the same line. The # in
 * `reorder.explanation` stands outside a plural and is printed as it is. The 30 days are words,
 * not a value, and must agree with the time that is really waited.
 */
export default {
  'hide-column': 'Masquer la colonne',
  'hidden-columns': 'Colonnes masquées',
  'reset-table': 'Réinitialiser le tableau',
  'move-column': 'Déplacer la colonne {column}',
  'resize-column': 'Largeur de la colonne {column}',
  'no-data-available': 'Aucune donnée disponible.',
  'nothing-found': 'Aucun résultat.',
  'pager.shown': '{first, number}–{last, number}',
  'pager.shown-of': '{first, number}–{last, number} sur {total, number}',
  'pager.loading': ' · chargement…',
  'reorder.title': 'Changer la position du morceau ?',
  'reorder.explanation':
    'Changer la position du morceau fait passer ce tableau au tri manuel par position (#). Le tri en cours est abandonné et les morceaux se rangent selon leur position dans la playlist.',
  'reorder.question': 'Voulez-vous continuer ?',
  'reorder.last-reminder': 'Ne plus me le rappeler pendant 30 jours',
  'move-row': 'Déplacer la ligne',
  'move-row.hint': 'Saisissez un nº entre 1 et {count}',
  'move-row.wrong': 'Saisissez un nombre valide',
} satisfies Record<keyof typeof english, string>;
