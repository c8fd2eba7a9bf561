/*
 * French texts for the overview of the collection: the figures at the top, then a block for each
 * chart or card, then the release notes. Titles, help and empty states hang on a common prefix
 * such as bpm-distribution. Key spelling is mixed, with underscores in dashboard.missing_keys and
 * capitals in additions.newTracks, and has to match the English file letter for letter. Some
 * figures, such as 10 BPM or 1970, are written into the words, so these texts must change together
 * with the grouping they describe.
 */
import type english from '../en/home';

/**
 * The skeleton ::.0 prints exactly one decimal and does not scale, so a share has to arrive as
 * 12.34 to read "12,3 %"; 0.1234 would read "0,1 %". {year} is a bare argument, so 1990 stays
 * "1990", where a number format would group its digits. A text may hold independent plurals:
 * fingerprinted 5 and failed 1 give "5 morceaux, 1 échec". Durations are split in two texts: count
 * 2, hours 3 and minutes 20 read "2 jours" and "3 h 20 min". The wheel expects percentage, the
 * other shares percent.
 */
export default {
  dashboard: 'Tableau de bord',
  'dashboard.description': 'Ce que contient votre collection',
  'dashboard.failed': 'Ces chiffres n’ont pas pu être chargés. Réessayez plus tard.',
  'dashboard.empty': 'Aucune musique dans la bibliothèque',
  'dashboard.empty.explanation':
    'Votre bibliothèque est vide. Ajoutez des dossiers de musique pour en voir les chiffres.',
  'dashboard.add-folders': 'Ajouter des dossiers de musique',
  'dashboard.loading': 'Chargement...',
  'dashboard.tracks': 'Morceaux',
  'dashboard.track-number': 'Nombre de morceaux',
  'dashboard.track-count': '{count, plural, one {# morceau} other {# morceaux}}',
  'dashboard.track-share': '{count, plural, one {# morceau} other {# morceaux}} ({percent, number, ::.0} %)',

  'dashboard.health': 'État de la bibliothèque',
  'dashboard.total_tracks': 'Morceaux',
  'dashboard.duplicates': 'Doublons',
  'dashboard.missing_keys': 'Sans tonalité',
  'dashboard.missing_bpm': 'Sans BPM',
  'dashboard.missing_genre': 'Sans genre',
  'dashboard.low_quality': 'Basse qualité',
  'dashboard.missing_cues': 'Sans point cue',
  'dashboard.storage': 'Espace utilisé',
  'dashboard.fingerprints': 'Empreintes audio',
  'dashboard.fingerprints.coverage': '{coverage, number, ::.0} %',
  'dashboard.fingerprints.count': '{fingerprinted, plural, one {# morceau} other {# morceaux}}',
  'dashboard.fingerprints.failed':
    '{fingerprinted, plural, one {# morceau} other {# morceaux}}, {failed, plural, one {# échec} other {# échecs}}',
  'dashboard.suggestions': 'Suggestions de tags',
  'dashboard.suggestions.found': 'Améliorations trouvées',

  'dashboard.insights': 'Votre collection',
  additions: 'Derniers ajouts',
  'additions.help':
    'Les morceaux ajoutés récemment à votre bibliothèque. Choisissez la période avec la liste à droite.',
  'additions.range': 'Période',
  'additions.7d': '7 derniers jours',
  'additions.30d': '30 derniers jours',
  'additions.90d': '90 derniers jours',
  'additions.6m': '6 derniers mois',
  'additions.1y': 'Depuis un an',
  'additions.all': 'Depuis toujours',
  'additions.newTracks': 'Nouveaux morceaux',
  'additions.newGenres': 'Nouveaux genres',
  'additions.newFolders': 'Nouveaux dossiers',

  'library-duration': 'Durée totale',
  'library-duration.help':
    'La durée de tous les morceaux de votre bibliothèque : pour estimer la place nécessaire, prévoir un marathon, ou mesurer votre collection.',
  'library-duration.days': '{count, plural, one {# jour} other {# jours}}',
  'library-duration.rest': '{hours} h {minutes} min',
  'library-duration.tracks': '{count, plural, one {# morceau} other {# morceaux}}',

  'era-breakdown': 'Époques',
  'era-breakdown.subtitle': 'Morceaux par décennie',
  'era-breakdown.help':
    'La répartition des morceaux par décennie : plutôt des classiques, des succès récents, ou un peu de tout.',
  'era-breakdown.decade': 'Décennie',
  decade: 'Années {year}',
  'era-breakdown.oldest': 'Avant 1970',
  'era-breakdown.missing': '{count, plural, one {# morceau} other {# morceaux}} sans année ({percent, number, ::.0} %)',
  'era-breakdown.none': 'Aucune donnée d’époque',

  'camelot-wheel': 'Roue Camelot : les tonalités',
  'camelot-wheel.subtitle': 'Les tonalités voisines ou de même numéro s’accordent',
  'camelot-wheel.help':
    'La roue Camelot montre vos morceaux par tonalité. À l’intérieur les tonalités mineures (A), à l’extérieur les majeures (B). Les tonalités voisines et celles de même numéro s’enchaînent bien.',
  'camelot-wheel.name': 'Roue Camelot',
  'camelot-wheel.inner': 'Dedans : mineures (A)',
  'camelot-wheel.outer': 'Dehors : majeures (B)',
  'camelot-wheel.key':
    '{key} ({musicalKey}) : {count, plural, one {# morceau} other {# morceaux}} ({percentage, number, ::.0} %)',
  'camelot-wheel.unused-key': '{key} ({musicalKey}) : aucun morceau',
  'camelot-wheel.minor': '{count, plural, one {# tonalité mineure} other {# tonalités mineures}}',
  'camelot-wheel.major': '{count, plural, one {# tonalité majeure} other {# tonalités majeures}}',
  'camelot-wheel.with-keys': '{count, number} avec tonalité',
  'camelot-wheel.without-keys': '{count, number} sans tonalité',
  'camelot-wheel.none': 'Aucune donnée de tonalité',

  'bpm-distribution': 'Répartition des BPM',
  'bpm-distribution.subtitle': 'Morceaux par tranche de 10 BPM',
  'bpm-distribution.help':
    'Les BPM (battements par minute) disent l’énergie de votre bibliothèque : 60-90 (calme), 90-120 (modéré, hip-hop), 120-140 (house, techno), 140 et plus (drum & bass, hardcore).',
  'bpm-distribution.range': 'BPM',
  'bpm-distribution.none': 'Aucune donnée de BPM',

  'file-formats': 'Formats de fichier',
  'file-formats.subtitle': 'Morceaux par format audio',
  'file-formats.help':
    'Les formats sans perte (FLAC, WAV, AIFF, ALAC) sonnent mieux mais prennent plus de place. Les formats compressés (MP3, AAC, M4A, OGG) en prennent moins.',
  'file-formats.share': '{count, plural, one {# fichier} other {# fichiers}} ({percent, number, ::.0} %)',
  'file-formats.none': 'Aucune donnée de format',

  'release-notes.title': 'Les nouveautés de la v{version}',
  'release-notes.all': 'Voir tous les changements →',
  'release-notes.dismiss': 'Masquer les nouveautés',
} satisfies Record<keyof typeof english, string>;
