import type { ChildProcess } from 'node:child_process';

/** Starts the application that was built into a folder. A quiet one writes its log only into its file. */
export function openApplication(
  args: string[],
  options?: { folder?: string; isQuiet?: boolean },
): Promise<ChildProcess>;
