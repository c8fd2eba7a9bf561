/*
 * Checks the plain functions behind the crate views: building groups and trees, the choices at
 * first, their translation into modifications, and the search terms. Small builders supply
 * memberships and crate infos, and the first group of tests shares one set of three crates in two
 * programs.
 */
import { describe, expect, test } from 'vitest';
import type { DjCrateInfo, DjCrateMembership, DjProgramSlug } from '../../../common/dj';
import { choicesAtFirst, chooseCrates, toModifications } from './crate-choices';
import { buildCrateGroups, buildCrateTree, volumeLabel } from './crate-tree';
import { cleanTitleForSearch, primaryArtistForSearch } from './search-terms';

/**
 * The name is the last part of the path, whichever separator it uses.
 */
const membership = (crateId: number, cratePath: string, djAppSlug: DjProgramSlug = 'serato', volumePath = '/usb') =>
  ({
    crateId,
    cratePath,
    crateName: cratePath.split(/[/\\]/).at(-1),
    djAppSlug,
    djAppName: djAppSlug,
    volumePath,
  }) as DjCrateMembership;
const info = (id: number, path: string) => ({ id, path, name: path, djAppSlug: 'serato' }) as DjCrateInfo;
/**
 * Indents by depth, so that one comparison covers order, depth and name.
 */
const rowsOf = (crates: { depth: number; name: string }[]) =>
  crates.map(({ depth, name }) => `${'  '.repeat(depth)}${name}`);

describe('the crates of a track', () => {
  const crates = [membership(1, 'House/Deep'), membership(2, 'House 2'), membership(3, 'Club\\Late', 'virtualdj')];

  test('stand in the crates around them, of which some can still be made', () => {
    // "House" stands only in the path of "House/Deep" and is missing from the list, so it is a
    // crate to be made.
    const [serato, virtualDj] = buildCrateGroups(crates, [info(1, 'House/Deep'), info(2, 'House 2')]);
    expect(rowsOf(serato?.crates ?? [])).toEqual(['House', '  Deep', 'House 2']);
    expect(serato?.crates.map(({ id, containsDeletedTrack }) => [id, containsDeletedTrack])).toEqual([
      [-1, false],
      [1, true],
      [2, true],
    ]);
    // The ids below 0 run on across programs: "House" took -1, so "Club" gets -2.
    expect(virtualDj?.crates.map(({ id }) => id)).toEqual([-2, 3]);
    // Without the list, no crates are added around those that hold the track.
    expect(buildCrateGroups(crates, undefined).map((group) => group.crates.map(({ id }) => id))).toEqual([[1, 2], [3]]);
  });

  test('are told apart by drive', () => {
    const [tree] = buildCrateTree([
      membership(1, 'A/B/C'),
      membership(2, 'A/B'),
      membership(3, 'A', 'serato', '/home'),
    ]);
    expect([...(tree?.volumes.keys() ?? [])]).toEqual(['/usb', '/home']);
    expect(tree?.volumes.get('/usb')?.map(({ name, isActualCrate }) => [name, isActualCrate])).toEqual([
      ['A', false],
      ['B', true],
      ['C', true],
    ]);
    // Splitting "E:\" leaves an empty last part, which is skipped; an empty path has no name at
    // all and falls back.
    const labels = ['/Volumes/Gig Drive', 'E:\\', ''].map(volumeLabel);
    expect(labels).toEqual(['Gig Drive', 'E:', 'Local']);
  });

  test('go to the only copy that is left unless the user says otherwise', () => {
    const all = [...crates, membership(4, 'Unwritten', 'djay')];
    // Crate 4 is left out because nothing can be written for its program.
    expect(choicesAtFirst(all, [20])).toEqual(new Map([[20, new Set([1, 2, 3])]]));
    expect(choicesAtFirst(all, [20, 21])).toEqual(new Map());
  });

  test('change as the user has chosen', () => {
    // "House" is known here as 9, so -1 now falls to "Club".
    const groups = buildCrateGroups(crates, [info(9, 'House')]);
    const chosen = chooseCrates(chooseCrates(new Map(), 21, [9, 1]), 20, [1]);
    // Choosing again replaces a track's whole set, so crate 9 drops out. Track 21 keeps its
    // earlier place in the map and therefore comes before 20.
    const modifications = toModifications(chooseCrates(chooseCrates(chosen, 21, [1]), 20, [1, -1]), crates, groups);
    expect(modifications).toEqual([
      { crateId: 1, action: 'add', addTrackIds: [21, 20] },
      { crateId: 2, action: 'remove' },
      { crateId: 3, action: 'remove' },
      { crateId: -1, action: 'create', syntheticCrate: { path: 'Club', djAppSlug: 'virtualdj', trackIds: [20] } },
    ]);
  });
});

// "Axel" must survive although "A x B" is split at its x, and nested brackets must go as a whole.
test.each([
  ['DJ A & MC B', 'Tune (Extended Mix)', 'DJ A', 'Tune'],
  ['A feat. B', 'Song (Extended Mix) [Clean]', 'A', 'Song'],
  ['Axel', 'Live <edit> Now', 'Axel', 'Live Now'],
  ['A x B', 'B (C (D))', 'A', 'B'],
])('looks for other versions of %s - %s', (artists, title, artist, plainTitle) => {
  expect([primaryArtistForSearch(artists), cleanTitleForSearch(title)]).toEqual([artist, plainTitle]);
});
