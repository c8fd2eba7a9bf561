/*
 * Checks the badge for songs from never searched to fully offline. A helper builds a searched song
 * from short pairs of wanted or not and special values, and one table of cases feeds a single
 * test.
 */
import { expect, test } from 'vitest';
import type { FoundTrack } from '../../../common/library';
import type { UniversalPlaylistTrack } from '../playlist';
import { libraryFile, song } from '../testing';
import { matchBadge } from './match-badge';

const OFFLINE = { isVolumeOffline: true };
const MISSING = { isMissing: true };
const OTHER_SONG = { isDoubtful: true } as const;

/** A song that was searched for; each file is wanted or not. */
function searched(...files: [isSelected: boolean, values?: Partial<FoundTrack>][]): UniversalPlaylistTrack {
  // The position serves as the file's id, so ids are distinct within a song. The selected flag
  // comes last and wins over whatever the file already carries.
  const matches = files.map(([isSelected, values], id) => ({ ...libraryFile(id, values), isSelected }));
  // Marked as searched, so an empty list means nothing was found.
  return { ...song('A - B'), matchData: { matches, areAllSelected: false, isSearched: true } };
}

test.each([
  ['never searched', song('A - B'), { state: 'unsearched' }],
  ['nothing found', searched(), { state: 'none' }],
  ['only files that are gone', searched([false, MISSING]), { state: 'none' }],
  ['only another song', searched([false, OTHER_SONG]), { state: 'none' }],
  ['another song that the user takes', searched([true, OTHER_SONG]), { state: 'selected', count: 1 }],
  ['some wanted', searched([true], [true], [false]), { state: 'selected', count: 2 }],
  ['none wanted', searched([false], [false]), { state: 'found', count: 2, tip: ['match.none-selected', { count: 2 }] }],
  [
    'a drive away',
    searched([true], [true], [false, OFFLINE]),
    { state: 'offline', count: 2, unavailable: 1, tip: ['match.selected', { count: 2 }] },
  ],
  ['all away and none wanted', searched([false, OFFLINE]), { state: 'offline', tip: ['match.found', { count: 1 }] }],
])('%s', (_case, track, badge) => {
  // Compares only the fields that a case lists. The spoken name, for one, is in none of them.
  expect(matchBadge(track)).toMatchObject(badge);
});
