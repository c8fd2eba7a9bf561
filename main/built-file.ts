import { existsSync } from 'node:fs';
import { join } from 'node:path';

/** A file that the build puts beside the main script. Who runs the sources can say where their build is. */
export function builtFile(name: string): string {
  const here = import.meta.dirname;
  const folder = existsSync(join(here, 'entry.js')) ? here : join(here, '..', 'dist', 'main');
  return join(process.env.HARBENLOW_BUILD ?? folder, name);
}
