/*
 * Checks which window counts as the main one, and that sending reports whether there was one.
 */
import { beforeEach, expect, test } from 'vitest';
import { installTestShell, type TestShell, type TestWindow } from '../../platform/testing';
import { getMainWindow, registerMainWindow, sendToMainWindow } from './main-window';

let shell: TestShell;

beforeEach(() => {
  shell = installTestShell();
  // The registration is module state and outlives a test.
  registerMainWindow(undefined);
});

const open = async (width: number, height: number, show = true) =>
  (await shell.windows.create({ width, height, show })) as TestWindow;

test('events go to the registered window, and without one to the largest that a user can use', async () => {
  await open(1, 1, false);
  expect(getMainWindow()).toBeUndefined();
  expect(sendToMainWindow('open-settings')).toBe(false);

  await open(400, 300);
  // Equal in area to the next window, so visibility has to decide.
  await open(1200, 800, false);
  const largest = await open(1200, 800);
  expect(getMainWindow()).toBe(largest);

  const own = await open(300, 200);
  registerMainWindow(own);
  expect(sendToMainWindow('open-settings')).toBe(true);
  expect(own.sent).toHaveLength(1);
  // Still registered, but destroyed, so the largest window takes over again.
  await own.close();
  expect(getMainWindow()).toBe(largest);
});
