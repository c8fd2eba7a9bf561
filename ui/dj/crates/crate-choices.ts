import type { DjCrateMembership, DjCrateModification } from '../../../common/dj';
import type { CrateGroup } from './crate-tree';

/** For each candidate, the crates that it shall come into. Candidates stand in the order in which they were chosen. */
export type CrateChoices = ReadonlyMap<number, ReadonlySet<number>>;

/** A candidate without a crate is none. */
export function chooseCrates(choices: CrateChoices, trackId: number, crateIds: Iterable<number>): CrateChoices {
  const changed = new Map(choices);
  const crates = new Set(crateIds);
  if (crates.size > 0) changed.set(trackId, crates);
  else changed.delete(trackId);
  return changed;
}

/** New crates are made for Serato alone, and nothing is written for djay Pro. */
export function canReceive(program: CrateGroup['djAppSlug'], crateId: number): boolean {
  return program === 'serato' || (program === 'virtualdj' && crateId > 0);
}

/**
 * The choices that the user begins with. When only one copy of a duplicate is left it takes the places of the others, so
 * that no crate loses its song to a click that was meant to keep it.
 */
export function choicesAtFirst(memberships: readonly DjCrateMembership[], copiesLeft: readonly number[]): CrateChoices {
  const [onlyCopy, ...others] = copiesLeft;
  if (onlyCopy === undefined || others.length > 0) return new Map();
  const open = memberships.filter(({ djAppSlug, crateId }) => canReceive(djAppSlug, crateId));
  return chooseCrates(
    new Map(),
    onlyCopy,
    open.map(({ crateId }) => crateId),
  );
}

/** What becomes of the crates of a track that is deleted: those that nothing was chosen for only lose it. */
export function toModifications(
  choices: CrateChoices,
  memberships: readonly DjCrateMembership[],
  groups: readonly CrateGroup[],
): DjCrateModification[] {
  const chosenFor = new Map<number, number[]>(memberships.map(({ crateId }) => [crateId, []]));
  for (const [trackId, crateIds] of choices)
    for (const crateId of crateIds) chosenFor.set(crateId, [...(chosenFor.get(crateId) ?? []), trackId]);
  return Array.from(chosenFor, ([crateId, trackIds]): DjCrateModification => {
    if (trackIds.length === 0) return { crateId, action: 'remove' };
    const group = groups.find(({ crates }) => crates.some(({ id }) => id === crateId));
    const crate = group?.crates.find(({ id }) => id === crateId);
    if (crateId > 0 || !group || !crate) return { crateId, action: 'add', addTrackIds: trackIds };
    return { crateId, action: 'create', syntheticCrate: { path: crate.path, djAppSlug: group.djAppSlug, trackIds } };
  });
}
