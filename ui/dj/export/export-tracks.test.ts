/*
 * Checks how the matches of a playlist become crates, a validation result and preview lines, all
 * from one small playlist that has a file twice, an unselected match and a match without a file.
 */
import { expect, test } from 'vitest';
import {
  buildExportPreview,
  matchSections,
  selectedMatches,
  toChildCrates,
  validateExportTracks,
} from './export-tracks';

const match = (filePath: string, isSelected = true) => ({
  filePath,
  isSelected,
  tags: { artist: ['A', 'B'], title: filePath },
});
/**
 * The selected matches are a.mp3, a.mp3, an empty path and b.mp3, in this order, so the one
 * without a file has number 3.
 */
const playlist = [
  { id: '1', matches: [match('a.mp3'), match('a2.mp3', false)] },
  { id: '2', matches: [match('a.mp3'), match('')] },
  { id: '3', matches: [match('b.mp3')] },
];

test('a section has the chosen files of its tracks, each once; one without any is left out', () => {
  const sections = matchSections(
    [
      { id: 'x', name: 'Intro', trackIds: ['3', '1', '2'] },
      { id: 'y', name: 'Outro', trackIds: ['9'] },
    ],
    playlist,
  );
  // The section names its tracks as 3, 1, 2, yet a.mp3 comes first: the order is that of the
  // playlist.
  expect(toChildCrates(sections)).toEqual([
    {
      id: 'x',
      name: 'Intro',
      tracks: ['a.mp3', 'b.mp3'].map((filePath) => ({ filePath, title: filePath, artist: 'A, B', fileSize: 0 })),
    },
  ]);
});

test('a chosen match without a file is named by its place', () => {
  const chosen = selectedMatches(playlist);
  expect(validateExportTracks(chosen)).toMatchObject({ isValid: false, withoutFile: [3] });
  expect(validateExportTracks([])).toMatchObject({ isValid: false, withoutFile: [] });
  expect(buildExportPreview([{ filePath: 'c', isSelected: true, tags: { title: 'Intro, Part #2\n' } }])).toEqual([
    { duration: -1, title: 'Unknown Artist - Intro\\, Part 2', filePath: 'c' },
  ]);
});
