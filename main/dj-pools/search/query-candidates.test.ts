import { expect, it } from 'vitest';
import { buildQueryCandidates } from './query-candidates';

it.each([
  ['Band', 'Song Name (Radio Edit)', ['band song name radio edit', 'band song name', 'song name']],
  [
    'A.B. & C',
    "Don't You Wanna Go Now",
    [
      'abc dont you wanna go now',
      'abc dont you wanna go',
      'abc dont you want to go now',
      'ab and c dont you wanna go now',
      'dont you wanna go now',
    ],
  ],
  ['Beyoncé', 'Déjà Vu [feat. X]', ['beyonce deja vu feat x', 'beyoncé déjà vu', 'beyonce deja vu', 'deja vu']],
  ['Мара Лис', 'Белая ночь', ['мара лис белая ночь', 'белая ночь']],
  ['YOASOBI', '夜に駆ける', ['yoasobi 夜に駆ける']],
  ['', '', []],
])('searches for %s - %s', (artist, title, candidates) => {
  expect(buildQueryCandidates({ artist, title })).toEqual(candidates);
});
