/*
 * Words in French why tags could not be edited, from formats that have no room for them to tracks
 * that are gone, and how far an edit of many tracks came.
 */
import type english from '../../../../common/reasons/tags';

/**
 * With 3 of 5 tracks changed, `partly-edited` reads "Morceaux modifiés : 3 sur 5, non modifiés :
 * 2." and the reason follows as a sentence of its own. `unsupported` and `tags-fixed` have the
 * same French words but remain two entries, since the type asks for each English key.
 */
export default {
  'partly-edited': 'Morceaux modifiés : {changed} sur {total}, non modifiés : {unchanged}. {reason}',
  unsupported: 'Les tags des fichiers {kind} ne peuvent pas être modifiés',
  'tags-too-large': 'Les tags des fichiers AIFF et WAV de 4 Go et plus ne peuvent pas être modifiés',
  'mp4-fixed': 'Les tags de ce fichier MP4 ne peuvent pas être modifiés',
  'mp4-full': 'Il n’y a plus de place pour les tags de ce fichier MP4',
  'ogg-codec': 'Dans un fichier Ogg, seuls les tags de Vorbis et d’Opus peuvent être modifiés',
  'file-not-found': 'Fichier introuvable',
  'file-does-not-exist': 'Ce fichier n’est plus là',
  'no-place-for-it': 'Les fichiers de ce type n’ont pas de place pour cela',
  'value-unreadable': 'La nouvelle valeur ne peut pas être lue',
  'track-not-found': 'Ce morceau n’est plus dans la bibliothèque',
  'track-offline': 'Le disque de ce morceau n’est pas connecté',
  'reverted-already': 'Cette modification est déjà annulée',
  'change-gone': 'Cette modification n’est plus dans l’historique',
  'tags-fixed': 'Les tags des fichiers {kind} ne peuvent pas être modifiés',
  'no-such-value': '« {value} » n’est pas une valeur possible pour « {field} »',
} satisfies Record<keyof typeof english, string>;
