/*
 * Holds the French texts for suggested tags: the filter above the tracks, the review of a single
 * suggestion, the preview that applies many at once, the switch that applies them without review,
 * and the search from a track's menu. Many sentences serve several tags through one `select` on
 * `field`, with branches for artist, album, year and genre. ICU demands the branch `other`, which
 * here speaks of notes, so a field with a misspelt name is silently called a note. Counts use
 * `plural`, in which # is the number written the French way.
 */
import type english from '../en/tag-suggestions';

/**
 * Each `select` branch holds its article or "de" as well, because French changes them with the
 * noun: "l’album" but "le genre", "d’année" but "de genre". For genre and 3 tracks,
 * `bulk-apply.title` gives "Appliquer le genre à 3 morceaux". French counts 0 as `one`, so
 * `suggestions.count` reads "0 suggestion de tags". `{percent}` is printed as given: pass 87, not
 * 0.87. The `<b>` in `suggestion.current` needs a function as its value, which `useText` does not
 * accept, so that text has to be formatted another way.
 */
export default {
  // In My Music
  'suggestions.count': '{count, plural, one {# suggestion de tags} other {# suggestions de tags}}',
  'suggestions.searching': 'Recherche de suggestions de tags',
  'suggestions.load-failed': 'Les suggestions de tags n’ont pas pu être chargées.',
  'suggestions.filter': 'Filtrer les morceaux selon leurs suggestions',
  'suggestions.filter.none': 'Tous les morceaux',
  'suggestions.filter.all': 'Toutes les suggestions',
  'suggestions.filter.field': '{field} ({count, number})',
  'suggestions.filter.clear': 'Effacer',
  'suggestions.auto-apply':
    'Automatique : {field, select, artist {artistes} album {albums} year {années} genre {genres} other {notes}}',
  'suggestions.review':
    'Vérifier les {field, select, artist {artistes} album {albums} year {années} genre {genres} other {notes}} ({count, number})',
  // A single one
  'suggestion.hint': 'Suggestion :\n{value}',
  'suggestion.confidence': 'Fiabilité : {percent} %',
  'suggestion.click': 'Cliquez sur le point pour vérifier',
  'suggestion.review': 'Vérifier la suggestion',
  'suggestion.current': 'Actuellement : <b>{value}</b>',
  'suggestion.empty': '(vide)',
  'suggestion.best': 'MEILLEUR',
  'suggestion.none': 'Aucune suggestion',
  'suggestion.reject': 'Garder la valeur actuelle, masquer la suggestion',
  'suggestion.failed': 'Le tag n’a pas pu être modifié : {message}',
  'suggestion.genres': 'Genres',
  'suggestion.genres.explanation': 'Cliquez sur un genre pour l’ajouter ou le retirer',
  'suggestion.genres.current': 'Genre actuel : cliquez pour le retirer',
  'suggestion.genres.source': 'Suggéré par : {sources}',
  'suggestion.genres.best': 'Meilleur résultat',
  'suggestion.genres.none': 'Aucun genre',
  'suggestion.genres.reject': 'Masquer la suggestion',
  // Suggestions for many tracks at once
  'bulk-apply.title':
    'Appliquer {field, select, artist {l’artiste} album {l’album} year {l’année} genre {le genre} other {la note}} à {count, plural, one {# morceau} other {# morceaux}}',
  'bulk-apply.filter': 'Morceaux à afficher',
  'bulk-apply.filter.empty':
    'Sans {field, select, artist {artiste} album {album} year {année} genre {genre} other {note}}',
  'bulk-apply.filter.value':
    'Avec {field, select, artist {artiste} album {album} year {année} genre {genre} other {note}}',
  'bulk-apply.filter.unchecked': 'Non cochés',
  'bulk-apply.selected': '{checked, number} sur {total, number} cochés',
  'bulk-apply.select-all': 'Cocher tous les morceaux affichés',
  'bulk-apply.select': 'Cocher le morceau',
  'bulk-apply.all': 'Tous',
  'bulk-apply.none': 'Aucun',
  'bulk-apply.invert': 'Inverser',
  'bulk-apply.search': 'Rechercher des morceaux dans l’aperçu',
  'bulk-apply.no-match': 'Aucun morceau ne correspond à votre recherche.',
  'bulk-apply.no-tracks': 'Aucun morceau à afficher.',
  'bulk-apply.current': 'Actuel',
  'bulk-apply.new': 'Nouveau',
  'bulk-apply.path': 'Fichier',
  'bulk-apply.status': 'État',
  'bulk-apply.status.applied': 'Fait',
  'bulk-apply.status.failed': 'Échec',
  'bulk-apply.dismiss': 'Écarter définitivement cette suggestion',
  'bulk-apply.alternatives': 'Choisissez une autre valeur :',
  'bulk-apply.alternatives.source': '{record} ({source})',
  'bulk-apply.offline':
    '{count, plural, one {# morceau est sur un disque débranché et sera ignoré.} other {# morceaux sont sur un disque débranché et seront ignorés.}}',
  'bulk-apply.done': '{count, plural, one {# morceau modifié.} other {# morceaux modifiés.}}',
  'bulk-apply.done.failed': '{count, plural, one {# échec.} other {# échecs.}}',
  'bulk-apply.failed': 'Les morceaux n’ont pas pu être modifiés',
  'bulk-apply.progress': '{completed, number}/{total, number} morceaux',
  'bulk-apply.progress.failed': '({count, plural, one {# échec} other {# échecs}})',
  'bulk-apply.apply': 'Appliquer à {count, plural, one {# morceau} other {# morceaux}}',
  'auto-apply.switch':
    'Appliquer {field, select, artist {les artistes} album {les albums} year {les années} genre {les genres} other {les notes}} automatiquement',
  'auto-apply.on':
    'Les prochaines suggestions {field, select, artist {d’artiste} album {d’album} year {d’année} genre {de genre} other {de note}} seront appliquées automatiquement pendant la recherche en arrière-plan.',
  'auto-apply.title':
    'Appliquer {field, select, artist {les artistes} album {les albums} year {les années} genre {les genres} other {les notes}} automatiquement ?',
  'auto-apply.explanation':
    'Les prochaines suggestions {field, select, artist {d’artiste} album {d’album} year {d’année} genre {de genre} other {de note}} seront appliquées sans vérification pendant la recherche en arrière-plan.',
  'auto-apply.now':
    '{count, plural, one {Le morceau coché sera modifié immédiatement} other {Les # morceaux cochés seront modifiés immédiatement}}',
  'auto-apply.files': 'Les prochaines suggestions seront écrites directement dans vos fichiers',
  'auto-apply.warning':
    'Vous ne pourrez pas annuler en une fois : il faudrait rétablir vous-même les morceaux concernés.',
  'auto-apply.enable': 'Activer',
  // In the menu of a track
  'find-suggestions': 'Rechercher de meilleurs tags',
  'find-suggestions.label': 'Rechercher de meilleurs tags pour ce morceau',
  'find-suggestions.unavailable': 'Cette copie de Harbenlow n’a pas de recherche en ligne',
  'find-suggestions.found': 'Des suggestions de tags pour « {title} » attendent votre vérification.',
  'find-suggestions.nothing': 'Aucun meilleur tag n’a été trouvé pour « {title} ».',
  'find-suggestions.unreachable': 'La recherche en ligne est injoignable. Vérifiez votre connexion.',
  'find-suggestions.failed': 'La recherche de suggestions de tags a échoué : {message}',
} satisfies Record<keyof typeof english, string>;
