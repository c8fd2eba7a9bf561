/*
 * Opens windows through the manager on a test shell and checks both directions: what a saved file
 * does to the next window, and when changes reach the file. Each test has a shell of its own, and
 * the state passes from one window to the next only through "window-state.json".
 */
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { installTestShell, type TestShell } from '../../platform/testing';
import { WindowStateManager } from './window-state';
import type { WindowState } from './window-state-rules';

let shell: TestShell;

beforeEach(() => {
  shell = installTestShell();
});

afterEach(() => {
  vi.useRealTimers();
});

/**
 * Matches the test shell's display closely enough to be restored as it is. The cases below change
 * single fields of it.
 */
const saved: WindowState = {
  version: 1,
  x: 100,
  y: 80,
  width: 1000,
  height: 700,
  isMaximized: false,
  isFullScreen: false,
  displayBounds: { x: 0, y: 0, width: 1920, height: 1080 },
  displayId: 1,
  displayScaleFactor: 1,
};

/**
 * A function, because the shell and its folder are set anew before each test.
 */
const stateFile = () => join(shell.process.userDataFolder, 'window-state.json');
const open = () => new WindowStateManager().createWindow();

test('a window comes back where it was left', async () => {
  const first = await open();
  // Without a saved state the window opens maximised, and would be saved as such.
  await first.restore();
  await first.setBounds({ x: 300, y: 200, width: 900, height: 600 });
  await first.close();

  const second = await open();
  expect(second.bounds).toEqual({ x: 300, y: 200, width: 900, height: 600 });
  expect(second.isMaximized).toBe(false);
});

// The numbers sit on the limits. Twice 1920 is 3840, so 3841 is too wide. A display of 1920 may
// differ by 100, so 1820 passes and 1819 does not. At x 1870 just 50 px remain in sight.
test.each<[string, Partial<WindowState> | string, 'restored' | 'restored, maximised' | 'default' | 'full screen']>([
  ['as saved', {}, 'restored'],
  ['maximised', { isMaximized: true }, 'restored, maximised'],
  ['full screen', { isFullScreen: true }, 'full screen'],
  ['of an earlier version', { version: 0 }, 'restored'],
  ['damaged', '{"version": 1, "wid', 'default'],
  ['without a display', { displayBounds: undefined }, 'default'],
  ['without a width', { width: 0 }, 'default'],
  ['wider than twice the widest display', { width: 3841 }, 'default'],
  ['of another primary display', { displayId: 2 }, 'default'],
  ['of a display that grew a little', { displayBounds: { x: 0, y: 0, width: 1820, height: 1080 } }, 'restored'],
  ['of a display that grew', { displayBounds: { x: 0, y: 0, width: 1819, height: 1080 } }, 'default'],
  ['a strip of 50 px in sight', { x: 1870, width: 500 }, 'restored'],
  ['less than that in sight', { x: 1871, width: 500 }, 'default'],
])('a state %s', async (_name, change, expected) => {
  writeFileSync(stateFile(), typeof change === 'string' ? change : JSON.stringify({ ...saved, ...change }));
  const window = await open();
  // These are the options at creation. The window's own bounds may differ once it is maximised or
  // in full screen.
  const { x, y, width, height } = shell.openWindows[0]?.options ?? {};
  const place = typeof change === 'string' ? saved : { ...saved, ...change };
  if (expected.startsWith('restored')) {
    expect({ x, y, width, height }).toEqual({ x: place.x, y: place.y, width: place.width, height: place.height });
  } else {
    expect({ x, y, width, height }).toEqual({ x: undefined, y: undefined, width: 1200, height: 800 });
  }
  expect(window.isMaximized).toBe(expected === 'restored, maximised' || expected === 'default');
  expect(window.isFullScreen).toBe(expected === 'full screen');
});

test('a burst of moves is written once, and closing writes at once', async () => {
  const window = await open();
  vi.useFakeTimers();
  for (let x = 1; x <= 10; x++) await window.setBounds({ x });
  // Each move restarts the delay and the faked clock stands still, so there is no file yet.
  expect(() => readFileSync(stateFile())).toThrow();
  vi.advanceTimersByTime(500);
  expect(JSON.parse(readFileSync(stateFile(), 'utf8'))).toMatchObject({ x: 10, isMaximized: true });

  // The clock does not advance after this move, so only closing can have written the 20.
  await window.setBounds({ x: 20 });
  await window.close();
  expect(JSON.parse(readFileSync(stateFile(), 'utf8'))).toMatchObject({ x: 20 });
});
