/*
 * Kills a separate process at each step of a backup or a restore and checks what it leaves on
 * disk. Each death gets a home folder of its own, which is examined as it stands and again after
 * recovery, as at the next start. The homes are collected as they are made and removed at the end.
 */
import { existsSync, readdirSync, readFileSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import { cutOffAnywhere } from '../../../tests/cut-off';
import { makeUserFolder } from '../../../tests/folders';
import { SeratoBackupService } from './serato-backup-service';

const PROGRAM = `${import.meta.dirname}/interrupted-backup.test-program.ts`;
const homes: string[] = [];
afterAll(() => {
  for (const home of homes) rmSync(home, { recursive: true, force: true });
});

function makeHome(): string {
  const home = makeUserFolder();
  homes.push(home);
  return home;
}

/** The homes that are left behind by processes that died at each possible moment. */
async function leftBehind(scenario: string): Promise<string[]> {
  const { homes, survivals } = await cutOffAnywhere(PROGRAM, makeHome, scenario);
  // Each process must have died on its way; one that lived on would prove nothing about being cut
  // off.
  expect(survivals).toBe(0);
  return homes;
}

const cratesIn = (folder: string) => {
  const crates = join(folder, '_Serato_', 'Subcrates');
  const names = readdirSync(crates).filter((name) => name.endsWith('.crate'));
  return names.sort().map((name) => readFileSync(join(crates, name), 'utf8'));
};
/**
 * In the order of the sorted file names, so "old" gives "old House", "old Soul", "old Techno".
 */
const wholeState = (text: string) => ['House', 'Soul', 'Techno'].map((name) => `${text} ${name}`);

test('a backup is whole or not there, whenever making it or pushing out an old one is cut off', async () => {
  for (const home of await leftBehind('backup')) {
    const root = join(home, 'backups');
    // Drafts start with a dot and may be left over at this point.
    const shown = readdirSync(root).filter((name) => !name.startsWith('.'));
    for (const name of shown) expect(cratesIn(join(root, name))).toHaveLength(3);
    // Two backups were made before the cut, and neither may be lost before the third is there.
    expect(shown.length).toBeGreaterThan(1);
    await new SeratoBackupService(root).recover();
    // Recovery clears the drafts and leaves every backup that was shown.
    expect(readdirSync(root).sort()).toEqual(shown.sort());
  }
});

test('a restore that is cut off leaves the old crates, or the next start finishes it', async () => {
  const results = new Set<string>();
  for (const home of await leftBehind('restore')) {
    const backups = new SeratoBackupService(join(home, 'backups'));
    await backups.recover();
    results.add(cratesIn(home).join());
    expect(existsSync(join(home, 'backups', 'unfinished-restore.json'))).toBe(false);
  }
  // Both outcomes must occur, and a mix of old and new crates would add a third.
  expect([...results].sort()).toEqual([wholeState('new').join(), wholeState('old').join()]);
});
