/**
 * English texts for the charts screen, looked up by flat keys: a dot is part of the key and opens
 * no nested object, so "charts.none" and "charts.none.advice" can stand side by side. The name in
 * braces, {genre}, is filled in when the text is shown and must keep its spelling in a
 * translation.
 */
export default {
  'charts.description': 'Discover trending music from global charts',
  'charts.refresh': 'Refresh Charts',
  'charts.refreshing': 'Refreshing...',
  'charts.settings': 'Chart Settings',
  'charts.search': 'Search charts',
  'charts.genres': 'Filter by genre...',
  'charts.about': 'Top tracks and trending music in {genre}',
  'charts.none': 'No charts found',
  'charts.none.advice': 'Try adjusting your search terms or filters',
};
