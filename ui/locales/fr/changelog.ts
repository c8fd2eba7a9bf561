/*
 * French texts of the changelog: a few labels, then for each release a headline followed by its
 * changes, newest release first. The English file supplies the key type, and the check at the end
 * of the object rejects a key that is absent here as well as one that English does not have. The
 * order of the entries is for the reader of the source; the type check ignores it.
 */
import type english from '../en/changelog';

/**
 * A change key does not name its release: change.waveform stands under 1.4.0 by position alone.
 * All changes share one flat set of names, so a later release needs a new name, as with
 * change.sound-duplicates beside change.duplicates. The text for sound duplicates contains a
 * Markdown link, whose brackets and target must stay intact when the sentence is reworded. The
 * curved apostrophe is deliberate in its effect: a straight one would end these single-quoted
 * strings, and ICU syntax can also read it as a quote. Version numbers belong to the key, dots
 * included.
 */
export default {
  'changelog.description': 'Toutes les mises à jour et améliorations',
  'changelog.none': 'Aucune version décrite pour l’instant.',
  'changelog.feature': 'Nouveau',
  'changelog.improvement': 'Amélioré',
  'changelog.fix': 'Corrigé',

  'release.1.6.0': 'Trouvez la musique qui vous manque et faites de toute liste de morceaux des crates.',
  'change.dj-pools':
    'Cherchez dans tous vos DJ pools à la fois, écoutez ce qu’ils ont et téléchargez-le dans votre bibliothèque.',
  'change.wishlist': 'La liste de souhaits garde les morceaux qui vous manquent et les cherche dans vos DJ pools.',
  'change.playlists':
    'Les playlists de Spotify, d’Apple Music, de Tidal, de fichiers et de textes collés retrouvent vos morceaux et partent vers votre logiciel DJ.',
  'change.ai-agent': 'Dites à l’agent IA ce qu’il faut à une soirée : il compose un set.',
  'change.events':
    'Les listes de Brivora Events deviennent des crates : un pour la soirée et un pour chacun de ses moments.',
  'change.support': 'Écrivez à notre assistance et lisez ses réponses sans quitter Harbenlow.',
  'change.doubtful-matches':
    'Un fichier qui peut être un autre morceau au nom semblable n’est plus pris pour le bon sans vous demander.',
  'change.row-order': 'Glissez les morceaux d’une playlist dans l’ordre qui vous convient.',
  'change.screen-readers': 'Toutes les pages s’utilisent avec un lecteur d’écran et au clavier.',
  'change.plain-reasons': 'Quand quelque chose échoue, vous lisez pourquoi et que faire, dans votre langue.',
  'change.propagation': 'Les modifications parviennent plus tard à Serato et à VirtualDJ s’ils étaient occupés.',
  'change.open-files': 'D’autres logiciels peuvent modifier ou déplacer un morceau pendant que Harbenlow le joue.',
  'change.semicolons': 'Les genres et artistes dont le nom contient un point-virgule restent entiers.',
  'change.kept-cue-points': 'Les points cue posés ici restent quand VirtualDJ ou djay Pro en modifie d’autres.',
  'change.exact-jumps': 'Un saut dans un MP3 à débit variable arrive exactement là où vous avez cliqué.',

  'release.1.5.0': 'Revenez sur chaque set que vous avez joué et sur ce qu’il vous apprend.',
  'change.set-history': 'L’historique montre chaque set joué avec Serato, VirtualDJ ou djay Pro, morceau par morceau.',
  'change.venues': 'Notez le lieu de vos sets et voyez où vous avez joué quoi.',
  'change.event-types': 'Notez le type d’événement de vos sets, parmi les habituels ou les vôtres.',
  'change.forgotten-songs': 'Les morceaux oubliés ramènent ce que vous jouiez et ne jouez plus.',
  'change.rotation': 'La rotation dit quels morceaux montent et lesquels ont fait leur temps.',
  'change.tag-suggestions': 'Ma musique propose de meilleurs tags pour vos morceaux, et vous décidez de chacun.',

  'release.1.4.0': 'Harbenlow et vos logiciels DJ connaissent les mêmes crates, points cue et tags.',
  'change.crates': 'Voyez les crates, points cue et boucles que Serato, VirtualDJ et djay Pro ont de chaque morceau.',
  'change.cue-points': 'Posez des points cue et des boucles sur la forme d’onde du lecteur.',
  'change.tags-in-programs': 'Les tags modifiés ici changent aussi dans Serato et VirtualDJ.',
  'change.waveform': 'La forme d’onde montre les temps d’un morceau.',
  'change.backups': 'La bibliothèque d’un logiciel DJ est sauvegardée avant que Harbenlow ne la modifie.',
  'change.crate-places': 'La copie gardée d’un doublon prend la place des autres dans vos crates.',
  'change.columns': 'Les tableaux retiennent les colonnes que vous voulez voir, leur ordre et leur largeur.',
  'change.french': 'Harbenlow parle français.',

  'release.1.3.0': 'Les doublons se trouvent à l’oreille et les genres se rangent.',
  'change.sound-duplicates':
    '[Chromaprint](https://acoustid.org/chromaprint) trouve les doublons par leur son, quoi que disent leurs tags.',
  'change.genre-fixer':
    'La correction des genres réunit les graphies d’un genre et sépare ceux qui en cachent plusieurs.',
  'change.deleted-tracks': 'Les morceaux supprimés vont dans un dossier à part, d’où vous pouvez les ramener.',
  'change.dashboard': 'L’accueil montre les tonalités, tempos, décennies et formats de votre bibliothèque.',
  'change.search': 'La recherche de Ma musique répond à chaque touche, même parmi 100 000 morceaux.',
  'change.gaps': 'Un morceau continue sans coupure pendant que ses tags changent.',

  'release.1.2.0': 'Moins de désordre : des tags propres et une seule copie de chaque morceau.',
  'change.duplicates': 'Les copies d’un morceau se comparent côte à côte, et vous choisissez celle qui reste.',
  'change.text-tools': 'Les outils de texte corrigent les tags de nombreux morceaux à la fois.',
  'change.scans': 'Une analyse ne lit que les morceaux nouveaux ou modifiés.',
  'change.filters': 'Ma musique se filtre par genre, tonalité, BPM et bien plus.',
  'change.drives': 'Les morceaux d’un disque absent restent dans la bibliothèque jusqu’à son retour.',
  'change.capitals': 'Un fichier dont seules les majuscules changent n’est plus pris pour un second morceau.',
} satisfies Record<keyof typeof english, string>;
