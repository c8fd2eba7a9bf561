import { createHash, randomBytes } from 'node:crypto';
import { join } from 'node:path';
import { logger } from '../logger';
import { readJson, writeJson } from './json-file';
import type { PasswordHash } from './password-hash';

export interface StoredAccount {
  uid: string;
  email: string;
  displayName: string | null;
  phoneNumber: string | null;
  photoUrl: string | null;
  password: PasswordHash;
  createdAt: string;
  lastLoginAt: string;
}

interface StoredSession {
  uid: string;
  /** Only the hash: who reads the file cannot sign in with it. */
  tokenHash: string;
  expiresAt: number;
}

const DAY_MS = 86_400_000;
const SESSION_MS = 30 * DAY_MS;

/** The accounts of this computer and who is signed in to them, in one file. */
export class AccountRepository {
  readonly #path: string;
  #accounts: StoredAccount[];
  #sessions: StoredSession[];
  readonly #now: () => number;

  constructor(folder: string, now: () => number) {
    this.#now = now;
    this.#path = join(folder, 'accounts.json');
    const stored = readJson<{ accounts: StoredAccount[]; sessions: StoredSession[] }>(this.#path);
    this.#accounts = stored?.accounts ?? [];
    this.#sessions = stored?.sessions ?? [];
  }

  get isEmpty(): boolean {
    return this.#accounts.length === 0;
  }

  findByEmail(email: string): StoredAccount | undefined {
    return this.#accounts.find((account) => account.email === email);
  }

  add(account: StoredAccount): void {
    this.#save([...this.#accounts, account], this.#sessions);
  }

  update(uid: string, fields: Partial<StoredAccount>): void {
    this.#save(
      this.#accounts.map((account) => (account.uid === uid ? { ...account, ...fields } : account)),
      this.#sessions,
    );
  }

  startSession(uid: string): string {
    const token = randomBytes(32).toString('base64url');
    const session = { uid, tokenHash: hashToken(token), expiresAt: this.#now() + SESSION_MS };
    this.#save(this.#accounts, [...this.#sessions.filter(({ expiresAt }) => expiresAt > this.#now()), session]);
    return token;
  }

  /** The account that the token stands for. Each day of use puts off the end of its session. */
  findByToken(token: string): StoredAccount | undefined {
    const session = this.#sessions.find(({ tokenHash }) => tokenHash === hashToken(token));
    if (!session || session.expiresAt <= this.#now()) return undefined;
    const expiresAt = this.#now() + SESSION_MS;
    if (expiresAt - session.expiresAt > DAY_MS) this.#putOff(session, expiresAt);
    return this.#accounts.find(({ uid }) => uid === session.uid);
  }

  endSession(token: string): void {
    this.#save(
      this.#accounts,
      this.#sessions.filter(({ tokenHash }) => tokenHash !== hashToken(token)),
    );
  }

  endOtherSessions(uid: string, token: string): void {
    this.#save(
      this.#accounts,
      this.#sessions.filter((session) => session.uid !== uid || session.tokenHash === hashToken(token)),
    );
  }

  /** Who is signed in stays so on a full drive, where there is something to delete. */
  #putOff(session: StoredSession, expiresAt: number): void {
    try {
      this.#save(
        this.#accounts,
        this.#sessions.map((each) => (each === session ? { ...session, expiresAt } : each)),
      );
    } catch (error) {
      logger.warn('[ACCOUNTS] The end of a session could not be put off:', error);
    }
  }

  /** The file is written first: when the disk is full, a change must not seem saved until the next start. */
  #save(accounts: StoredAccount[], sessions: StoredSession[]): void {
    writeJson(this.#path, { accounts, sessions });
    this.#accounts = accounts;
    this.#sessions = sessions;
  }
}

function hashToken(token: string): string {
  return createHash('sha256').update(token).digest('base64');
}
