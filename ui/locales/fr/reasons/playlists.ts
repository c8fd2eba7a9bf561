/*
 * Words in French why a playlist file was not read, or a choice made in it was not remembered.
 */
import type english from '../../../../common/reasons/playlists';

/**
 * The limits (10 Mo, 50 000 lines, 10 000 characters) are part of the words and not values, so
 * they have to be changed by hand when the limits themselves change. `{size}` is shown as given
 * and must already be in Mo.
 */
export default {
  'playlist-unread': 'Impossible de lire le fichier : {reason}',
  'playlist-unparsed': 'Impossible d’interpréter le fichier {format} : {reason}',
  'playlist-file-size': 'Le fichier fait {size} Mo, la limite est de 10 Mo',
  'playlist-size': 'Fichier trop volumineux. La taille maximale est de 10 Mo',
  'playlist-lines': 'Trop de lignes. Le maximum est de 50 000 lignes',
  'playlist-line-length': 'Ligne trop longue. La longueur maximale est de 10 000 caractères',
  'choices-not-remembered':
    'Votre choix vaut dans cette playlist, mais n’a pas pu être enregistré pour la prochaine fois. Le disque est-il plein ? Libérez de la place et choisissez à nouveau.',
} satisfies Record<keyof typeof english, string>;
