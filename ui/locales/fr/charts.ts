/*
 * French texts for the page of music charts, held to the keys of the English file by the type
 * check at the end.
 */
import type english from '../en/charts';

/**
 * {genre} stands after a colon, so that a genre name of either gender or number fits without
 * changing the words before it.
 */
export default {
  'charts.description': 'Découvrez ce qui monte dans les classements du monde entier',
  'charts.refresh': 'Actualiser',
  'charts.refreshing': 'Actualisation...',
  'charts.settings': 'Réglages',
  'charts.search': 'Rechercher un classement',
  'charts.genres': 'Filtrer par genre...',
  'charts.about': 'Les meilleurs morceaux et les tendances : {genre}',
  'charts.none': 'Aucun classement trouvé',
  'charts.none.advice': 'Modifiez votre recherche ou vos filtres',
} satisfies Record<keyof typeof english, string>;
