/*
 * Words in French what can go wrong with files, drives and background work. Some entries are whole
 * sentences, others are fragments without a full stop, and the last two are frames into which
 * finished reasons are put. `toReasonMessages` later puts "reason." before each key.
 */
import type english from '../../../../common/reasons/files';

/**
 * `about` sets a name before a reason: "a.mp3" and the text of `disk-full` give "a.mp3 : Le disque
 * est plein." `part-of` begins in lower case because it reads on after other words, so it needs
 * such a frame. `several` prints `{reasons}` as given, so the joining has to be done before.
 */
export default {
  // What the codes of the system mean for the user
  locked: 'Un fichier est protégé en écriture, ou un autre programme l’utilise.',
  'disk-full': 'Le disque est plein.',
  'read-only': 'Le disque est en lecture seule.',
  damaged: 'Un fichier est endommagé, ou d’un autre type que son nom ne l’indique.',
  'system-failure': 'Un fichier n’a pas pu être lu ou écrit. Son disque est-il en bon état ?',
  'database-failure': 'Une base de données n’a pas pu être lue ou modifiée.',
  'work-ended': 'Une partie de l’application s’est arrêtée de façon inattendue. Réessayez.',
  // Files and drives
  'left-damaged': 'Le fichier est endommagé et a été laissé tel quel',
  'drive-away': 'Le disque de {path} n’est pas connecté',
  'drive-silent': 'Le disque {path} ne répond pas',
  'path-gone': '{path} est introuvable',
  'place-taken': 'Il y a déjà un fichier à cet endroit : {path}',
  'changed-meanwhile': 'Un autre programme a modifié {path} pendant son écriture',
  'being-changed': 'Un autre programme est en train de modifier {path}',
  'not-verified': 'Le fichier ne contient pas ce qui a été écrit',
  'not-now': 'Ceci ne peut pas être lancé maintenant.',
  stopped: 'Ce travail a été interrompu.',
  'part-of': 'il fait déjà partie de {path}',
  'is-folder': '{path} est un dossier',
  'copy-differs': 'La copie n’a pas la taille du fichier : {original} octets, puis {copy}',
  'no-more-room': 'Les tags de ce fichier n’ont plus de place',
  'scan-cancelled': 'La recherche a été annulée.',
  // What it is about, and then one of the above
  about: '{name} : {reason}',
  several: '{reasons}',
} satisfies Record<keyof typeof english, string>;
