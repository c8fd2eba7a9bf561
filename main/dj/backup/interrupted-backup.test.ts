import { existsSync, readdirSync, readFileSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import { runWithConcurrency } from '../../../common/concurrency';
import { endOf, startChild } from '../../../tests/child';
import { makeUserFolder } from '../../../tests/folders';
import { SeratoBackupService } from './serato-backup-service';

const homes: string[] = [];
afterAll(() => {
  for (const home of homes) rmSync(home, { recursive: true, force: true });
});

/** Lets a process work until the given step. Yields how many there were, if it was not cut off. */
async function live(scenario: string, step: number): Promise<{ home: string; steps: number | undefined }> {
  const home = makeUserFolder();
  homes.push(home);
  let steps: number | undefined;
  const child = startChild(`${import.meta.dirname}/interrupted-backup.test-program.ts`, home, scenario, String(step));
  child.on('message', (message) => {
    steps = Number(message);
  });
  await endOf(child);
  return { home, steps };
}

/** The homes that are left behind by processes that died at each possible moment. */
async function cutOffAnywhere(scenario: string): Promise<string[]> {
  const { steps = 0 } = await live(scenario, 0);
  expect(steps).toBeGreaterThan(3);
  const lives = await runWithConcurrency([...Array(steps).keys()], (index) => live(scenario, index + 1), 8);
  expect(lives.map((life) => life.steps)).toEqual(lives.map(() => undefined));
  return lives.map(({ home }) => home);
}

const cratesIn = (folder: string) => {
  const crates = join(folder, '_Serato_', 'Subcrates');
  const names = readdirSync(crates).filter((name) => name.endsWith('.crate'));
  return names.sort().map((name) => readFileSync(join(crates, name), 'utf8'));
};
const wholeState = (text: string) => ['House', 'Soul', 'Techno'].map((name) => `${text} ${name}`);

test('a backup is whole or not there, whenever making it or pushing out an old one is cut off', async () => {
  for (const home of await cutOffAnywhere('backup')) {
    const root = join(home, 'backups');
    const shown = readdirSync(root).filter((name) => !name.startsWith('.'));
    for (const name of shown) expect(cratesIn(join(root, name))).toHaveLength(3);
    expect(shown.length).toBeGreaterThan(1);
    await new SeratoBackupService(root).recover();
    expect(readdirSync(root).sort()).toEqual(shown.sort());
  }
});

test('a restore that is cut off leaves the old crates, or the next start finishes it', async () => {
  const results = new Set<string>();
  for (const home of await cutOffAnywhere('restore')) {
    const backups = new SeratoBackupService(join(home, 'backups'));
    await backups.recover();
    results.add(cratesIn(home).join());
    expect(existsSync(join(home, 'backups', 'unfinished-restore.json'))).toBe(false);
  }
  expect([...results].sort()).toEqual([wholeState('new').join(), wholeState('old').join()]);
});
