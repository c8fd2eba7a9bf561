/*
 * French texts for the player: its controls and the messages for a file that cannot be played.
 * index.ts spreads them after most other files and before the table texts, so on an equal key
 * these win over the former and lose to the latter.
 */
import type english from '../en/player';

/**
 * The straight apostrophe in cannot-play-file forces double quotes around that string. ICU treats
 * an apostrophe as a quote when it stands right before a brace, so here, before a letter, it is
 * printed and {file} is still filled in.
 */
export default {
  player: 'Lecteur',
  play: 'Lire',
  pause: 'Pause',
  mute: 'Couper le son',
  unmute: 'Rétablir le son',
  volume: 'Volume',
  playhead: 'Position dans le morceau',
  'track-actions': 'Actions sur le morceau',
  'close-player': 'Fermer le lecteur',
  'file-missing': 'Fichier introuvable',
  'drive-not-found': 'Disque introuvable ou non branché',
  'cannot-play-format': 'Harbenlow ne peut pas lire ce type de fichier : {file}',
  'cannot-play-file': "Ce fichier n'a pas pu être ouvert : {file}",
} satisfies Record<keyof typeof english, string>;
