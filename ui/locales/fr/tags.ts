/*
 * Holds the French texts of the queue that writes tags into files, from its progress to files that
 * have to wait or have failed.
 */
import type english from '../en/tags';

/**
 * `waiting` and `failed` must stay distinct: the first promises another attempt, the second does
 * not. `dismiss` says in brackets that writing goes on, since hiding the queue does not stop it.
 * French uses `one` for 0 as well, so `remaining` gives "0 fichier restant", "1 fichier restant"
 * and "4 fichiers restants".
 */
export default {
  // Tags on their way into the files
  'tag-queue.title': 'Écriture des métadonnées',
  'tag-queue.mute': 'Ne plus signaler les modifications automatiques',
  'tag-queue.unmute': 'Signaler les modifications automatiques',
  'tag-queue.resume': 'Reprendre',
  'tag-queue.dismiss': 'Masquer (l’écriture continue)',
  'tag-queue.paused': 'En pause',
  'tag-queue.remaining': '{count, plural, one {# fichier restant} other {# fichiers restants}}',
  'tag-queue.waiting':
    '{count, plural, one {# fichier n’a pas encore pu être mis à jour} other {# fichiers n’ont pas encore pu être mis à jour}}. Nouvel essai bientôt.',
  'tag-queue.failed':
    '{count, plural, one {# fichier n’a pas pu être mis à jour} other {# fichiers n’ont pas pu être mis à jour}}',
  'tag-queue.program-waits':
    'Les modifications de « {file} » ne sont pas encore dans {program}. D’autres essais suivent. {reason}',
  'tag-queue.program-open': '{program} est ouvert. Il reçoit vos modifications dans la minute qui suit sa fermeture.',
  'tag-queue.complete': 'Terminé',
} satisfies Record<keyof typeof english, string>;
