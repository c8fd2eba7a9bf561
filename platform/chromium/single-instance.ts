import { randomBytes } from 'node:crypto';
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { type AddressInfo, connect, createServer, type Server } from 'node:net';
import { join } from 'node:path';
import { text } from 'node:stream/consumers';
import { setTimeout as pause } from 'node:timers/promises';
import Database from 'better-sqlite3';

interface Holder {
  port: number;
  token: string;
}

/** How long a start waits for a holder that is about to end, or has only just started itself. */
const PATIENCE_MS = 60_000;

/** The holder's answer to a start that it has taken over. */
const TAKEN = 'taken';

/**
 * Lets one process at a time work on a data folder. The lock is the one that SQLite takes on a file: the system gives
 * it to one process only and takes it back when that process dies, however it dies.
 */
export class SingleInstance {
  readonly #addressFile: string;
  #lock: Database.Database | undefined;
  #server: Server | undefined;
  readonly #folder: string;
  /** Takes over what another start was asked for. False when this process is about to end. */
  readonly #onSecondInstance: (commandLine: string[]) => boolean;

  constructor(folder: string, onSecondInstance: (commandLine: string[]) => boolean) {
    this.#folder = folder;
    this.#onSecondInstance = onSecondInstance;
    this.#addressFile = join(folder, 'instance.json');
  }

  /** True when this process holds the lock now. If another does, that one has received our arguments. */
  async request(commandLine: string[]): Promise<boolean> {
    mkdirSync(this.#folder, { recursive: true });
    for (const limit = Date.now() + PATIENCE_MS; Date.now() < limit; await pause(100)) {
      if (this.#takeLock()) {
        await this.#listen();
        return true;
      }
      if (await this.#tellHolder(commandLine)) return false;
    }
    return false;
  }

  release(): void {
    this.#server?.close();
    this.#lock?.close();
  }

  #takeLock(): boolean {
    const lock = new Database(join(this.#folder, 'instance.lock'), { timeout: 0 });
    try {
      lock.exec('BEGIN EXCLUSIVE');
      this.#lock = lock;
      return true;
    } catch (error) {
      lock.close();
      if ((error as { code?: string }).code === 'SQLITE_BUSY') return false;
      throw error;
    }
  }

  async #listen(): Promise<void> {
    const token = randomBytes(24).toString('hex');
    this.#server = createServer({ allowHalfOpen: true }, async (socket) => {
      // Who has gone away needs no answer.
      socket.on('error', () => undefined);
      // Reading to the end must not close the socket: the answer follows.
      const message = await text(socket.iterator({ destroyOnReturn: false })).catch(() => '');
      // Anyone on this computer can knock here; only who has read the token is listened to.
      const isTaken =
        message.startsWith(token) && this.#onSecondInstance(JSON.parse(message.slice(token.length)) as string[]);
      socket.end(isTaken ? TAKEN : '');
    });
    this.#server.unref();
    await new Promise<void>((resolve) => this.#server?.listen(0, '127.0.0.1', resolve));
    const { port } = this.#server.address() as AddressInfo;
    writeFileSync(this.#addressFile, JSON.stringify({ port, token } satisfies Holder), { mode: 0o600 });
  }

  async #tellHolder(commandLine: string[]): Promise<boolean> {
    try {
      const { port, token } = JSON.parse(readFileSync(this.#addressFile, 'utf8')) as Holder;
      const socket = connect(port, '127.0.0.1', () => socket.end(token + JSON.stringify(commandLine)));
      return (await text(socket)) === TAKEN;
    } catch {
      // The file is missing, half written or left from an earlier start: the holder is about to write it.
      return false;
    }
  }
}
