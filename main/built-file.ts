import { existsSync } from 'node:fs';
import { join } from 'node:path';

/** A file that the build puts beside the main script. A test run on the sources finds it in the build's folder. */
export function builtFile(name: string): string {
  const here = import.meta.dirname;
  const folder = existsSync(join(here, 'entry.js')) ? here : join(here, '..', 'dist', 'main');
  return join(folder, name);
}
