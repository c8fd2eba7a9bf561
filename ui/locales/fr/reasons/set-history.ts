/*
 * Words in French the failures around played sets: names that clash, statistics that could not be
 * read, and the few changes that could not be saved. The first group puts the name concerned into
 * the sentence, while the second takes no values at all. One key for each kind of statistic lets a
 * view say which of its parts is missing.
 */
import type english from '../../../../common/reasons/set-history';

/**
 * `name-deleted` serves venues and event types alike: "lieu" and "type" are both masculine, so
 * "supprimé" fits either. The blanks inside « » are typed as ordinary ones and made unbreakable on
 * loading, so a name never stands on another line than its marks. Three texts differ from the rest
 * of the second group on purpose: similarity is calculated, not read, `forgotten-not-updated` is
 * about saving, and `query-not-run` about running a query.
 */
export default {
  // Venues and event types
  'venue-taken': 'Il y a déjà un autre lieu nommé « {name} »',
  'event-type-taken': 'Il y a déjà un autre type d’événement nommé « {name} »',
  'name-deleted': '« {name} » a été supprimé entre-temps',
  // Reading, and the little that is changed
  'no-sessions': 'Les sets n’ont pas pu être lus',
  'no-dj-apps': 'Les programmes DJ n’ont pas pu être lus',
  'no-headline-stats': 'Les chiffres clés n’ont pas pu être lus',
  'no-monthly-heatmap': 'Les sets par mois n’ont pas pu être lus',
  'no-range-breakdowns': 'La répartition des morceaux joués n’a pas pu être lue',
  'no-top-tracks': 'Les morceaux les plus joués n’ont pas pu être lus',
  'no-top-genres': 'Les genres les plus joués n’ont pas pu être lus',
  'no-first-time-plays': 'Les morceaux joués pour la première fois n’ont pas pu être lus',
  'no-common-openers': 'Les ouvertures les plus fréquentes n’ont pas pu être lues',
  'no-common-closers': 'Les fins de set les plus fréquentes n’ont pas pu être lues',
  'no-rotation-buckets': 'La rotation des morceaux n’a pas pu être lue',
  'no-forgotten-tracks': 'Les morceaux oubliés n’ont pas pu être lus',
  'forgotten-not-updated': 'Le choix pour ce morceau oublié n’a pas pu être enregistré',
  'no-track-detail': 'L’historique du morceau n’a pas pu être lu',
  'no-track-history': 'Les passages du morceau n’ont pas pu être lus',
  'no-track-meta': 'Les morceaux n’ont pas pu être lus',
  'no-missing-tracks': 'Les morceaux manquants n’ont pas pu être lus',
  'no-session-detail': 'Le set n’a pas pu être lu',
  'no-session-repetition': 'Les répétitions du set n’ont pas pu être lues',
  'no-set-similarity': 'La ressemblance entre les sets n’a pas pu être calculée',
  'no-session-harmonic': 'Les transitions harmoniques du set n’ont pas pu être lues',
  'no-harmonic-summary': 'Le résumé harmonique n’a pas pu être lu',
  'query-not-run': 'La requête n’a pas pu être exécutée',
} satisfies Record<keyof typeof english, string>;
