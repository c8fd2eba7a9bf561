/*
 * Words in French the failures to read the figures of the library, one text for each figure, so
 * that a failure can name the one that is missing.
 */
import type english from '../../../../common/reasons/home';

/**
 * None of these takes a value. The participle agrees with the figure that is named ("lu", "lue",
 * "lus"), so changing a noun may mean changing the end of its sentence too.
 */
export default {
  'no-total-tracks': 'Le nombre de morceaux n’a pas pu être lu',
  'no-duplicates-count': 'Le nombre de doublons n’a pas pu être lu',
  'no-key-distribution': 'La répartition des tonalités n’a pas pu être lue',
  'no-missing-keys-stats': 'Le nombre de morceaux sans tonalité n’a pas pu être lu',
  'no-genre-breakdown': 'La répartition des genres n’a pas pu être lue',
  'no-video-audio-ratio': 'La part des vidéos n’a pas pu être lue',
  'no-bpm-distribution': 'La répartition des tempos n’a pas pu être lue',
  'no-file-format-breakdown': 'La répartition des formats n’a pas pu être lue',
  'no-library-health': 'L’état de la bibliothèque n’a pas pu être lu',
  'no-newest-additions': 'Les derniers ajouts n’ont pas pu être lus',
  'no-library-duration': 'La durée de la bibliothèque n’a pas pu être lue',
  'no-energy-distribution': 'La répartition de l’énergie n’a pas pu être lue',
  'no-era-breakdown': 'La répartition des époques n’a pas pu être lue',
} satisfies Record<keyof typeof english, string>;
