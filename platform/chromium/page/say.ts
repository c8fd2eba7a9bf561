/**
 * What the shell draws over the page, in the page's language. The main process writes English, as the menus and dialogs
 * of the system itself want it. "…: name" keeps its name.
 */
export function say(text: string): string {
  if (document.documentElement.lang !== 'fr') return text;
  const [, start = text, name] = /^([^:]+): (.*)$/s.exec(text) ?? [];
  const french = FRENCH[start];
  return french === undefined ? text : french + (name === undefined ? '' : ` : ${name}`);
}

const FRENCH: Record<string, string> = {
  // The menus
  File: 'Fichier',
  Edit: 'Édition',
  View: 'Affichage',
  Window: 'Fenêtre',
  Help: 'Aide',
  Settings: 'Paramètres',
  'Preferences...': 'Préférences...',
  'Import Playlist': 'Importer une playlist',
  'From Spotify...': 'De Spotify...',
  'From Apple Music...': 'D’Apple Music...',
  'Learn More': 'En savoir plus',
  'Report Issue': 'Signaler un problème',
  About: 'À propos',
  'Check for Updates...': 'Chercher des mises à jour...',
  Quit: 'Quitter',
  'Close Window': 'Fermer la fenêtre',
  Undo: 'Annuler',
  Redo: 'Rétablir',
  Cut: 'Couper',
  Copy: 'Copier',
  Paste: 'Coller',
  'Paste and Match Style': 'Coller sans mise en forme',
  Delete: 'Supprimer',
  'Select All': 'Tout sélectionner',
  Reload: 'Actualiser',
  'Force Reload': 'Actualiser sans le cache',
  'Toggle Developer Tools': 'Outils de développement',
  'Actual Size': 'Taille réelle',
  'Zoom In': 'Agrandir',
  'Zoom Out': 'Réduire',
  'Toggle Full Screen': 'Plein écran',
  Minimize: 'Réduire la fenêtre',

  // What they tell
  'About Harbenlow': 'À propos de Harbenlow',
  'Check for Updates': 'Mises à jour',
  'This copy of Harbenlow does not update itself.': 'Cette copie de Harbenlow ne se met pas à jour d’elle-même.',
  'Update Check Failed': 'Échec de la recherche de mises à jour',
  'Unable to check for updates.': 'Impossible de chercher des mises à jour.',

  // The chooser of files and folders
  'Select Folders': 'Choisir des dossiers',
  'Select Folder': 'Choisir un dossier',
  Select: 'Choisir',
  'Save As': 'Enregistrer sous',
  Save: 'Enregistrer',
  Cancel: 'Annuler',
  Path: 'Chemin',
  Up: 'Remonter',
  'New Folder': 'Nouveau dossier',
  'Name of the new folder': 'Nom du nouveau dossier',
  Folders: 'Dossiers',
  Home: 'Dossier personnel',
  Music: 'Musique',
  Downloads: 'Téléchargements',
  Desktop: 'Bureau',
  Computer: 'Ordinateur',
  'This folder does not exist': 'Ce dossier n’existe pas',
  'Please type or select a path.': 'Saisissez ou choisissez un chemin.',
  'Please type the whole path': 'Saisissez le chemin entier',
  'This file exists already. "Save" once more replaces it.':
    'Ce fichier existe déjà. « Enregistrer » le remplace à la seconde fois.',
  'The folder could not be made': 'Le dossier n’a pas pu être créé',
};
