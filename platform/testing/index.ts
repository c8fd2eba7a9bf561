import { installDesktopShell } from '../desktop-shell';
import { TestShell } from './test-shell';

export { TestShell } from './test-shell';
export { TestWindow } from './test-window';

/** Gives the code under test a fresh desktop in memory, with an empty data folder of its own. */
export function installTestShell(): TestShell {
  const shell = new TestShell();
  installDesktopShell(shell);
  return shell;
}
