/*
 * Runs quit steps that are slow, fail or never end, and checks that the later ones still run and
 * that the log or the error names the culprit. The first test reads the log file back, so the
 * logger is initialized before any step runs.
 */
import { readFileSync } from 'node:fs';
import { expect, test, vi } from 'vitest';
import { installTestShell } from '../../platform/testing';
import { logger } from '../logger';
import { runQuitSteps } from './quit';

test('quitting waits for each step, says for which, and is not kept by one that fails', async () => {
  installTestShell();
  await logger.initialize();
  const done: string[] = [];
  await runQuitSteps([
    {
      name: 'the tag write queue',
      async run() {
        // 600 ms is past the 500 ms after which a wait is logged, so both the notice and the
        // closing line with the time are written.
        await new Promise((resolve) => setTimeout(resolve, 600));
        done.push('slow');
      },
    },
    {
      name: 'the drives',
      run() {
        throw new Error('no drive');
      },
    },
    { name: 'the rest', run: () => void done.push('last') },
  ]);
  expect(done).toEqual(['slow', 'last']);
  const log = readFileSync(logger.getLogPath(), 'utf8');
  expect(log).toMatch(/Waiting for the tag write queue\.\.\.\n.*Waited \d+ ms for the tag write queue/);
  expect(log).toContain('Failed to stop the drives: Error: no drive');
});

test('a step that never ends keeps no other from running, and is named', async () => {
  installTestShell();
  const last = vi.fn();
  const steps = [
    { name: 'a drive that has gone', run: () => new Promise<void>(() => undefined) },
    { name: 'the rest', run: last },
  ];
  // The endless step loses the race against the 10 ms limit, and the rejection comes only after
  // the last step has run.
  await expect(runQuitSteps(steps, 10)).rejects.toThrow('a drive that has gone');
  expect(last).toHaveBeenCalled();
});
