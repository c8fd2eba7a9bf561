import { mkdtempSync } from 'node:fs';
import { join } from 'node:path';
import { builtFile } from '../main/built-file';
import { buildAll } from '../tools/build.mjs';

/**
 * Has every application that starts from now on ask this cloud. A development build holds the tools for recipes too. The
 * build is removed together with that of the other tests.
 */
export async function buildForCloud(url: string, { isDevelopment = false } = {}): Promise<void> {
  const folder = mkdtempSync(builtFile('../hosted-'));
  process.env.VITE_API_URL = url;
  await buildAll(folder, { isDevelopment });
  process.env.HARBENLOW_BUILD = join(folder, 'main');
}
