import { readdirSync, readFileSync, truncateSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { beforeEach, expect, test, vi } from 'vitest';
import { installTestShell, type TestShell } from '../platform/testing';

let shell: TestShell;
let logger: typeof import('./logger').logger;

/** Every test is a run of its own, with a logger that knows no file yet. */
beforeEach(async () => {
  vi.resetModules();
  shell = installTestShell();
  (await import('../platform/desktop-shell')).installDesktopShell(shell);
  ({ logger } = await import('./logger'));
});

const folder = () => join(shell.process.userDataFolder, 'logs');
const lines = () => readFileSync(join(folder(), 'harbenlow.log'), 'utf8').trimEnd().split('\n');

test('lines from before the log file follow its first line, in their order', async () => {
  logger.warn('A volume is slow:', { name: 'USB' });
  logger.startup('Connecting to database...');
  logger.fatal('Failed to initialize application', 'no disk');
  await logger.initialize();
  await logger.initialize();
  expect(lines().map((line) => line.replace(/^\[\d{4}-\d\d-\d\d \d\d:\d\d:\d\d\] /, ''))).toEqual([
    `[info] 📁 [LOGGER] Log files location: ${folder()}`,
    "[warn] A volume is slow: { name: 'USB' }",
    '[info] 🚀 [STARTUP] Connecting to database...',
    '[error] 💀 [FATAL] Failed to initialize application no disk',
  ]);
});

test('a log beyond 10 MB is put aside under the time of day', async () => {
  const path = logger.getLogPath();
  writeFileSync(path, 'old');
  truncateSync(path, 10 * 1024 * 1024 + 1);
  vi.resetModules();
  (await import('../platform/desktop-shell')).installDesktopShell(shell);
  ({ logger } = await import('./logger'));
  logger.info('new');
  await logger.initialize();
  expect(readdirSync(folder())).toEqual([
    expect.stringMatching(/^harbenlow-\d{4}-\d\d-\d\dT\d\d-\d\d-\d\d-\d{3}Z\.log$/),
    'harbenlow.log',
  ]);
  expect(lines().at(-1)).toMatch(/\[info\] new$/);
});
