import { randomBytes } from 'node:crypto';
import { chmodSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { type AddressInfo, connect, createServer, type Server, type Socket } from 'node:net';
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
/** A holder that does not answer within this time may be dying. Then the lock is tried again. */
const ANSWER_LIMIT_MS = 5000;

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
    makePrivate(this.#folder);
    for (const limit = Date.now() + PATIENCE_MS; Date.now() < limit; await pause(100)) {
      if (this.#takeLock()) {
        await this.#listen();
        return true;
      }
      if (await this.#tellHolder(commandLine)) return false;
    }
    throw new Error(`Harbenlow runs already and does not answer. It uses this folder: ${this.#folder}`);
  }

  release(): void {
    this.#server?.close();
    this.#lock?.close();
  }

  #takeLock(): boolean {
    const file = join(this.#folder, 'instance.lock');
    let lock: Database.Database | undefined;
    try {
      lock = new Database(file, { timeout: 0 });
      lock.exec('BEGIN EXCLUSIVE');
      this.#lock = lock;
      return true;
    } catch (error) {
      lock?.close();
      const { code, message } = error as Error & { code?: string };
      if (code === 'SQLITE_BUSY') return false;
      throw new Error(`${file} cannot be used: ${message}`, { cause: error });
    }
  }

  async #listen(): Promise<void> {
    const token = randomBytes(24).toString('hex');
    this.#server = createServer({ allowHalfOpen: true }, async (socket) => {
      // The other side has closed the connection: there is nobody to answer.
      socket.on('error', () => undefined);
      const message = await readFromFriend(socket, token);
      if (message === undefined) socket.destroy();
      else socket.end(this.#onSecondInstance(JSON.parse(message) as string[]) ? TAKEN : '');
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
      socket.setTimeout(ANSWER_LIMIT_MS, () => socket.destroy());
      return (await text(socket)) === TAKEN;
    } catch {
      // The file is missing, half written or left from an earlier start: the holder is about to write it.
      return false;
    }
  }
}

/** The library, the log and the sign-in are for this user of the computer only. */
function makePrivate(folder: string): void {
  try {
    mkdirSync(folder, { recursive: true, mode: 0o700 });
  } catch (error) {
    throw new Error(`The folder ${folder} cannot be used: ${(error as Error).message}`, { cause: error });
  }
  try {
    chmodSync(folder, 0o700);
  } catch {
    // A drive whose file system knows no owners can keep nothing from others.
  }
}

/**
 * What follows the token. Anyone on this computer can knock here, but only who has read the token is listened to: a
 * stranger's first words end the connection, however much was to come.
 */
async function readFromFriend(socket: Socket, token: string): Promise<string | undefined> {
  let message = '';
  try {
    // Reading to the end must not close the socket: the answer follows.
    for await (const chunk of socket.setEncoding('utf8').iterator({ destroyOnReturn: false })) {
      message += chunk;
      if (message.length >= token.length && !message.startsWith(token)) return undefined;
    }
  } catch {
    return undefined;
  }
  return message.startsWith(token) ? message.slice(token.length) : undefined;
}
