import { execFileSync } from 'node:child_process';
import { cpSync, mkdirSync, mkdtempSync, rmdirSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

const MOUNT_PATH = '/media/dj/RANDOM USE';

/** A drive that can be pulled at any moment. What was on it is there again when it comes back. */
export class Drive {
  readonly path = MOUNT_PATH;
  /** Holds the files while the drive is away. */
  readonly #store = mkdtempSync(join(tmpdir(), 'random-use-drive-'));

  constructor() {
    execFileSync('mount', ['-t', 'tmpfs', 'random-use', this.#store]);
    mkdirSync(MOUNT_PATH, { recursive: true });
    this.connect();
  }

  fill(folder: string): void {
    cpSync(folder, this.#store, { recursive: true });
  }

  connect(): void {
    execFileSync('mount', ['--bind', this.#store, MOUNT_PATH]);
  }

  /** At once, whatever is being read or written. */
  pull(): void {
    execFileSync('umount', ['--lazy', MOUNT_PATH]);
  }

  /** Leaves nothing of it. */
  remove(): void {
    this.pull();
    execFileSync('umount', [this.#store]);
    rmdirSync(this.#store);
  }
}
