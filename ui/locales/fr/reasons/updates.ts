/*
 * Words in French why an update was not found, downloaded or started. These are whole sentences
 * with their full stop, so they can stand alone.
 */
import type english from '../../../../common/reasons/updates';

/**
 * `update-feed` and `update-download` both show a `{status}`, but tell apart which request was
 * answered with an error: the one for news of updates or the one for the file.
 * `update-unreachable` has no status because no answer came.
 */
export default {
  'update-unstartable': 'La version {version} n’a pas démarré sur cet ordinateur.',
  'update-unsigned': 'Cette version n’est pas signée par l’éditeur de l’application.',
  'update-elsewhere': 'Cette version est faite pour {system}.',
  'update-damaged': 'Le fichier téléchargé est endommagé.',
  'update-too-large': 'Le fichier téléchargé est plus grand qu’annoncé.',
  'update-unreachable': 'Le serveur de mises à jour est injoignable.',
  'update-feed': 'Le serveur de mises à jour a répondu par l’erreur {status}.',
  'update-download': 'Le serveur a répondu au téléchargement par l’erreur {status}.',
  'update-interrupted': 'Le téléchargement a été interrompu.',
  'update-silent': 'Le téléchargement s’est arrêté.',
  'update-packed': 'Le fichier téléchargé n’a pas pu être décompressé.',
  'update-older': 'La version {version} est plus ancienne que celle-ci.',
  'no-update': 'Il n’y a pas de mise à jour à télécharger.',
  'update-insecure': 'Les mises à jour doivent venir par https.',
  'no-update-feed': 'Cette copie ne se met pas à jour.',
} satisfies Record<keyof typeof english, string>;
