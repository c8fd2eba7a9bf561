/*
 * French texts that present the tools of the application, first the wording of the page and its
 * groups, then one block for each tool. A block shares the prefix tool. and a name, to which
 * suffixes add why, a headline, points and in some blocks the label of an opening button. The bare
 * key, such as tool.duplicates, is the title. These keys are flat strings, so a title and its
 * suffixed texts can exist side by side, which nested objects would not allow.
 */
import type english from '../en/discover';

/**
 * The points of a tool are one string with a line break between them, from two points in
 * tool.support to five in tool.my-music, so adding a point means adding \n and not a key. A few
 * tools have an .open text of their own; discover.open is the general wording with {title}. The
 * three imports from streaming services repeat the same points, so a change to one has to be made
 * in all three to keep them alike. In French 0 counts as "one": new-count gives "0 NOUVEAU" and "1
 * NOUVEAU", but "2 NOUVEAUX".
 */
export default {
  'discover.description':
    'Tous les outils de Harbenlow et à quoi ils servent. Cliquez sur une tuile pour en savoir plus.',
  'discover.new': 'NOUVEAU',
  'discover.new-count': '{count, plural, one {# NOUVEAU} other {# NOUVEAUX}}',
  'discover.see': 'Voir ce qu’il fait',
  'discover.later': 'Plus tard',
  'discover.open': 'Ouvrir {title}',
  'discover.group.discover': 'Nouveautés',
  'discover.group.assistants': 'IA et événements',
  'discover.group.library': 'Bibliothèque',
  'discover.group.cleanup': 'Nettoyage et classement',
  'discover.group.playlists': 'Playlists',
  'discover.group.support': 'Assistance',

  'tool.dj-pools': 'DJ Pools',
  'tool.dj-pools.why': 'Cherchez, écoutez et téléchargez les morceaux de vos DJ pools sans quitter Harbenlow.',
  'tool.dj-pools.headline': 'Tous vos DJ pools en une recherche.',
  'tool.dj-pools.points':
    'Connectez-vous une fois à chaque pool auquel vous êtes abonné\nÉcoutez une version avant de la télécharger\nLes téléchargements vont dans le dossier choisi et dans votre bibliothèque',
  'tool.dj-pools.open': 'Connecter des DJ pools',
  'tool.ai-agent': 'Agent IA de Harbenlow',
  'tool.ai-agent.why': 'Des playlists dignes d’un DJ en quelques secondes, apprises auprès de DJ en activité.',
  'tool.ai-agent.headline': 'Dites ce qu’il faut à la soirée : voici le set.',
  'tool.ai-agent.points':
    'Décrivez le public et l’ambiance avec vos mots\nRetouchez le set jusqu’à ce qu’il convienne\nVoyez quels morceaux vous avez et exportez-les vers votre logiciel DJ',
  'tool.ai-agent.open': 'Essayer l’agent IA',
  'tool.brivora-events': 'Brivora Events',
  'tool.brivora-events.why':
    'Vos prestations, leur déroulé, leurs morceaux et les demandes des invités sans quitter Harbenlow.',
  'tool.brivora-events.headline': 'Les listes de vos clients deviennent des crates.',
  'tool.brivora-events.points':
    'Dates, lieux, contacts et déroulé de chaque prestation\nRetrouvez les morceaux d’un événement dans votre bibliothèque\nExportez un crate pour la soirée et un pour chacun de ses moments',
  'tool.brivora-events.open': 'Ouvrir Brivora Events',
  'tool.set-history': 'Historique des sets',
  'tool.set-history.why': 'Ce que vous avez vraiment joué : chaque set Serato, morceau par morceau.',
  'tool.set-history.headline': 'Chaque set que vous avez joué, morceau par morceau.',
  'tool.set-history.points':
    'Les sets de VirtualDJ et de djay Pro comptent aussi\nNotez le lieu et le type d’événement de vos sets\nRetrouvez des morceaux que vous jouiez et avez oubliés',
  'tool.set-history.open': 'Ouvrir l’historique des sets',
  'tool.my-music': 'Ma musique',
  'tool.my-music.why': 'Toute votre bibliothèque au même endroit, avec une recherche et des filtres poussés.',
  'tool.my-music.headline': 'Toute votre bibliothèque en une liste.',
  'tool.my-music.points':
    'Cherchez par n’importe quels mots, dans n’importe quel ordre\nFiltrez par genre, tonalité, BPM, note et plus encore\nÉcoutez un morceau avec sa forme d’onde, ses temps et ses points cue\nVoyez dans quels crates se trouve un morceau\nChoisissez de meilleurs tags là où Harbenlow en connaît',
  'tool.duplicates': 'Doublons',
  'tool.duplicates.why': 'Supprimez les doublons et les morceaux semblables sans abîmer vos crates.',
  'tool.duplicates.headline': 'Gardez la meilleure copie, oubliez les autres.',
  'tool.duplicates.points':
    'Trouve les copies par leur nom et par leur son\nComparez leur qualité côte à côte\nLa copie gardée prend la place des autres dans vos crates',
  'tool.wishlist': 'Liste de souhaits',
  'tool.wishlist.why': 'Les morceaux que vous voulez dans votre bibliothèque, notés pour plus tard.',
  'tool.wishlist.headline': 'N’oubliez plus un morceau qu’on vous a demandé.',
  'tool.wishlist.points':
    'Ajoutez des morceaux depuis toute playlist importée\nHarbenlow les cherche dans vos DJ pools\nTéléchargez-en beaucoup à la fois',
  'tool.manage-folders': 'Dossiers',
  'tool.manage-folders.why': 'Des dossiers surveillés, pour que la bibliothèque suive votre collection.',
  'tool.manage-folders.headline': 'Dites où se trouve votre musique, et c’est tout.',
  'tool.manage-folders.points':
    'Ajoutez des dossiers de cet ordinateur et de vos disques\nUne analyse trouve les morceaux nouveaux et modifiés\nLes morceaux d’un disque absent attendent son retour',
  'tool.text-tools': 'Outils de texte',
  'tool.text-tools.why': 'Rechercher et remplacer, corriger la casse et nettoyer les caractères de vos tags.',
  'tool.text-tools.headline': 'Corrigez les tags de nombreux morceaux à la fois.',
  'tool.text-tools.points':
    'Trouvez des mots et remplacez-les\nÉcrivez titres et noms dans une même casse\nRemplacez les caractères que les platines n’affichent pas\nRetirez les adresses web des tags',
  'tool.curated-playlists': 'Sélections',
  'tool.curated-playlists.why': 'Des sets choisis à la main dans votre bibliothèque, prêts à jouer.',
  'tool.curated-playlists.headline': 'Des listes faites par des gens qui jouent.',
  'tool.curated-playlists.points':
    'Parcourez-les par genre et marquez vos favorites\nVoyez aussitôt quels morceaux vous avez\nExportez-les vers votre logiciel DJ',
  'tool.import-spotify': 'Importer de Spotify',
  'tool.import-spotify.why': 'Retrouvez vos playlists Spotify dans votre propre bibliothèque.',
  'tool.import-spotify.headline': 'D’un lien Spotify à un crate.',
  'tool.import-spotify.points':
    'Collez le lien d’une playlist, d’un album, d’un artiste ou d’un morceau\nChaque morceau est cherché dans votre bibliothèque\nMettez ce qui manque sur votre liste de souhaits',
  'tool.import-apple': 'Importer d’Apple Music',
  'tool.import-apple.why': 'Retrouvez vos playlists Apple Music parmi vos propres fichiers.',
  'tool.import-apple.headline': 'D’un lien Apple Music à un crate.',
  'tool.import-apple.points':
    'Collez le lien d’une playlist, d’un album, d’un artiste ou d’un morceau\nChaque morceau est cherché dans votre bibliothèque\nMettez ce qui manque sur votre liste de souhaits',
  'tool.import-tidal': 'Importer de Tidal',
  'tool.import-tidal.why': 'Retrouvez vos playlists Tidal dans votre propre bibliothèque.',
  'tool.import-tidal.headline': 'D’un lien Tidal à un crate.',
  'tool.import-tidal.points':
    'Collez le lien d’une playlist, d’un album, d’un artiste ou d’un morceau\nChaque morceau est cherché dans votre bibliothèque\nMettez ce qui manque sur votre liste de souhaits',
  'tool.import-file': 'Importer un fichier',
  'tool.import-file.why': 'Importez des fichiers M3U, M3U8 et CSV et retrouvez leurs morceaux.',
  'tool.import-file.headline': 'Les playlists d’autres logiciels, avec vos morceaux.',
  'tool.import-file.points':
    'Déposez un fichier dans la fenêtre\nCorrigez ses lignes avant l’importation\nChaque morceau est cherché dans votre bibliothèque\nExportez le résultat vers votre logiciel DJ',
  'tool.import-text': 'Importer un texte',
  'tool.import-text.why': 'Collez une liste de morceaux : Harbenlow cherche chaque ligne dans votre bibliothèque.',
  'tool.import-text.headline': 'Le message d’un client suffit comme playlist.',
  'tool.import-text.points':
    'Collez des e-mails, des discussions, des tableaux ou des listes numérotées\nÉchangez artistes et titres quand ils sont inversés\nChaque morceau est cherché dans votre bibliothèque\nExportez le résultat vers votre logiciel DJ',
  'tool.support': 'Assistance intégrée',
  'tool.support.why': 'Une ligne directe avec notre assistance sans quitter l’application !',
  'tool.support.headline': 'Écrivez à des gens qui connaissent Harbenlow.',
  'tool.support.points':
    'Joignez le journal de l’application, pour que personne n’ait à vous le demander\nLisez les réponses ici',
} satisfies Record<keyof typeof english, string>;
