/**
 * What the desktop shell says in menus and dialogs, in English and in French. It draws most of them over the window's
 * page and follows the page's language; those of the operating system are in English.
 */
const TEXTS = {
  // The menus
  file: ['File', 'Fichier'],
  edit: ['Edit', 'Édition'],
  view: ['View', 'Affichage'],
  window: ['Window', 'Fenêtre'],
  help: ['Help', 'Aide'],
  settings: ['Settings', 'Paramètres'],
  preferences: ['Preferences...', 'Préférences...'],
  'import-playlist': ['Import Playlist', 'Importer une playlist'],
  'from-spotify': ['From Spotify...', 'De Spotify...'],
  'from-apple-music': ['From Apple Music...', 'D’Apple Music...'],
  'learn-more': ['Learn More', 'En savoir plus'],
  documentation: ['Documentation', 'Documentation'],
  'report-issue': ['Report Issue', 'Signaler un problème'],
  about: ['About', 'À propos'],
  'check-for-updates': ['Check for Updates...', 'Chercher des mises à jour...'],
  quit: ['Quit', 'Quitter'],
  close: ['Close Window', 'Fermer la fenêtre'],
  undo: ['Undo', 'Annuler'],
  redo: ['Redo', 'Rétablir'],
  cut: ['Cut', 'Couper'],
  copy: ['Copy', 'Copier'],
  paste: ['Paste', 'Coller'],
  delete: ['Delete', 'Supprimer'],
  'select-all': ['Select All', 'Tout sélectionner'],
  reload: ['Reload', 'Actualiser'],
  'force-reload': ['Force Reload', 'Actualiser sans le cache'],
  'toggle-developer-tools': ['Toggle Developer Tools', 'Outils de développement'],
  'actual-size': ['Actual Size', 'Taille réelle'],
  'zoom-in': ['Zoom In', 'Agrandir'],
  'zoom-out': ['Zoom Out', 'Réduire'],
  'toggle-full-screen': ['Toggle Full Screen', 'Plein écran'],
  minimize: ['Minimize', 'Réduire la fenêtre'],

  // What they tell
  'about-application': ['About Harbenlow', 'À propos de Harbenlow'],
  updates: ['Check for Updates', 'Mises à jour'],
  'no-updates-here': [
    'This copy of Harbenlow does not update itself.',
    'Cette copie de Harbenlow ne se met pas à jour d’elle-même.',
  ],
  'update-check-failed': ['Update Check Failed', 'Échec de la recherche de mises à jour'],
  'no-update-check': ['Unable to check for updates.', 'Impossible de chercher des mises à jour.'],

  // The chooser of files and folders
  'select-folders': ['Select Folders', 'Choisir des dossiers'],
  'select-folder': ['Select Folder', 'Choisir un dossier'],
  select: ['Select', 'Choisir'],
  'save-file': ['Save File', 'Enregistrer le fichier'],
  'save-as': ['Save As', 'Enregistrer sous'],
  save: ['Save', 'Enregistrer'],
  cancel: ['Cancel', 'Annuler'],
  path: ['Path', 'Chemin'],
  up: ['Up', 'Remonter'],
  'new-folder': ['New Folder', 'Nouveau dossier'],
  'new-folder-name': ['Name of the new folder', 'Nom du nouveau dossier'],
  folders: ['Folders', 'Dossiers'],
  home: ['Home', 'Dossier personnel'],
  music: ['Music', 'Musique'],
  downloads: ['Downloads', 'Téléchargements'],
  desktop: ['Desktop', 'Bureau'],
  documents: ['Documents', 'Documents'],
  computer: ['Computer', 'Ordinateur'],
  'grant-folder-access': [
    'Grant Folder Access: Harbenlow needs write access to "{folder}" to save your M3U file.',
    'Accès au dossier : Harbenlow doit pouvoir écrire dans « {folder} » pour enregistrer votre fichier M3U.',
  ],
  'grant-access': ['Grant Access', 'Autoriser'],
  'no-such-folder': ['This folder does not exist: {path}', 'Ce dossier n’existe pas : {path}'],
  'no-path': ['Please type or select a path.', 'Saisissez ou choisissez un chemin.'],
  'part-of-path': ['Please type the whole path: {path}', 'Saisissez le chemin entier : {path}'],
  'file-exists': [
    'This file exists already. "{button}" once more replaces it.',
    'Ce fichier existe déjà. « {button} » le remplace à la seconde fois.',
  ],
  'folder-not-made': ['The folder could not be made: {reason}', 'Le dossier n’a pas pu être créé : {reason}'],
} as const satisfies Record<string, [english: string, french: string]>;

/**
 * Taken from the table itself, so a new entry there is a valid key at once, and removing one makes
 * each `Wording` that still names it a compile error.
 */
export type ShellTextKey = keyof typeof TEXTS;

/** A text of the table above with what belongs into its places, or words that stand as they are. */
export type Wording = string | { key: ShellTextKey; values?: Record<string, Wording> };

/**
 * Looks up the pair of texts for the key, picks the language, and fills each place by calling
 * itself on the value given for it. A value can therefore be a key of the table too, and comes out
 * in the same language as the text around it: `file-exists` in French with `button: { key: 'save'
 * }` gives "Ce fichier existe déjà. « Enregistrer » le remplace à la seconde fois."
 */
export function wordsOf(wording: Wording, language = 'en'): string {
  // Ends the recursion. Braces in such words are not looked at, so a folder that is really named
  // "{path}" keeps its name.
  if (typeof wording === 'string') return wording;
  const { key, values = {} } = wording;
  // Each pair is English first, French second. Only exactly "fr" picks the French text: a tag such
  // as "fr-FR" gets English, as does any other language.
  const text: string = TEXTS[key][language === 'fr' ? 1 : 0];
  // A place without a value becomes empty rather than showing its braces. The replacement has to
  // be a function: given as a string, a path with "$&" or "$1" in it would be read as a pattern
  // and come out changed. Text that was filled in is not searched for places again.
  return text.replace(/\{(\w+)\}/g, (_place, name) => wordsOf(values[name] ?? '', language));
}
