import { execFileSync } from 'node:child_process';
import { cpSync, existsSync, mkdirSync, mkdtempSync, readdirSync, rmdirSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

/** Another run may have its own: whoever removes the folder pulls both. */
const MOUNT_PATH = `/media/dj/RANDOM USE ${process.pid}`;

/** A drive that can be pulled at any moment. What was on it is there again when it comes back. */
export class Drive {
  readonly path = MOUNT_PATH;
  /** What was written where the drive had been: nobody sees it once the drive is back. */
  readonly astray: string[] = [];
  /** Holds the files while the drive is away. */
  readonly #store = mkdtempSync(join(tmpdir(), 'random-use-drive-'));

  constructor() {
    execFileSync('mount', ['-t', 'tmpfs', 'random-use', this.#store]);
    this.connect();
  }

  fill(folder: string): void {
    cpSync(folder, this.#store, { recursive: true });
  }

  connect(): void {
    if (existsSync(MOUNT_PATH)) this.astray.push(...readdirSync(MOUNT_PATH, { recursive: true }).map(String));
    rmSync(MOUNT_PATH, { recursive: true, force: true });
    mkdirSync(MOUNT_PATH, { recursive: true });
    execFileSync('mount', ['--bind', this.#store, MOUNT_PATH]);
  }

  /** At once, whatever is being read or written. As on most desktops, the folder where it was goes with it. */
  pull(): void {
    execFileSync('umount', ['--lazy', MOUNT_PATH]);
    rmdirSync(MOUNT_PATH);
  }

  /** Leaves nothing of it. */
  remove(): void {
    this.pull();
    execFileSync('umount', [this.#store]);
    rmdirSync(this.#store);
  }
}
