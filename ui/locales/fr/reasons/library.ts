/*
 * Words in French why a track could not be deleted, restored or found, and why a search of the
 * folders left something out or did not start.
 */
import type english from '../../../../common/reasons/library';

/**
 * `not-deleted` ends in another reason, which therefore has to be put into words first.
 * `online-only` has its number after a colon, so the sentence reads alike for 1 and for 5 and
 * needs no plural forms.
 */
export default {
  'deleted-already': 'Ce morceau est déjà supprimé',
  'no-track': 'Le morceau n’est plus dans la bibliothèque',
  'no-deletion': 'Ce morceau n’est plus parmi les morceaux supprimés',
  'not-deleted': 'Le morceau n’a pas pu être supprimé : {reason}',
  'unsafe-path': 'Rien ne peut être supprimé à cet emplacement',
  'system-folder': 'Harbenlow ne touche pas aux dossiers du système',
  'kept-gone': 'Le fichier à garder est introuvable : {path}',
  'last-copy': 'Il ne reste pas d’autre copie de ce morceau : {path}',
  'one-file': 'Les deux sont un seul et même fichier : {path}',
  'no-group': 'Ces doublons ne sont plus dans la liste',
  'folder-forbidden':
    'macOS n’autorise pas Harbenlow à lire {path}. Autorisez-le dans les réglages système, sous Confidentialité et sécurité.',
  'online-only': 'Morceaux laissés de côté, car ils ne sont qu’en ligne : {count}. Téléchargez-les pour les avoir ici.',
  'scan-running': 'Une recherche est déjà en cours',
} satisfies Record<keyof typeof english, string>;
