import type english from '../en/table';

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
} satisfies Record<keyof typeof english, string>;
