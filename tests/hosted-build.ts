import { cpSync, mkdtempSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { build } from 'vite';
import { builtFile } from '../main/built-file';

/** Has every application that starts from now on ask this cloud. Returns the way to remove that build again. */
export async function buildForCloud(url: string): Promise<() => void> {
  const folder = mkdtempSync(builtFile('../../hosted-'));
  cpSync(builtFile('.'), join(folder, 'main'), { recursive: true });
  process.env.VITE_API_URL = url;
  await build({ logLevel: 'warn', build: { outDir: join(folder, 'build') } });
  process.env.HARBENLOW_BUILD = join(folder, 'main');
  return () => rmSync(folder, { recursive: true, force: true, maxRetries: 5 });
}
