import { randomBytes, timingSafeEqual } from 'node:crypto';
import { chmodSync, existsSync, mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { homedir } from 'node:os';
import { join } from 'node:path';

/** The secret of one run of the bridge, in a file that only the user can read. */
export class BridgeToken {
  readonly file = join(homedir(), '.harbenlow', 'mcp-bridge.token');
  readonly #token = randomBytes(32).toString('hex');

  write(): void {
    const folder = join(this.file, '..');
    mkdirSync(folder, { recursive: true, mode: 0o700 });
    chmodSync(folder, 0o700);
    writeFileSync(this.file, this.#token, { mode: 0o600 });
    chmodSync(this.file, 0o600);
  }

  matches(value: unknown): boolean {
    if (typeof value !== 'string') return false;
    const [given, own] = [Buffer.from(value), Buffer.from(this.#token)];
    return given.length === own.length && timingSafeEqual(given, own);
  }

  /** The file can hold the secret of a later run by now. */
  delete(): void {
    if (existsSync(this.file) && readFileSync(this.file, 'utf8') === this.#token) rmSync(this.file);
  }
}
