/*
 * Signs people up and in with an email address and a password, and lets a signed-in user read and
 * change the account. Accounts and sessions are kept by one AccountRepository; a sign-up or
 * sign-in returns a token, and later calls find their account by that token. Passwords are stored
 * as salted hashes, and refusals are thrown as AccountError with a code from a fixed table. Checks
 * come before the write they guard, so a refused call leaves the stored account as it was.
 */
import { randomUUID } from 'node:crypto';
import type {
  Account,
  AccountRefusal,
  Credentials,
  EmailChange,
  PasswordChange,
  ProfileChange,
  Session,
} from '../../common/accounts';
import { AccountRepository, type StoredAccount } from './account-repository';
import { hashPassword, passwordMatches } from './password-hash';

const MIN_PASSWORD_LENGTH = 6;

/**
 * `satisfies` keeps the keys as literal types, so AccountError accepts these codes and no other
 * string.
 */
const REFUSALS = {
  'auth/invalid-email': 'The email address is badly formatted.',
  'auth/email-already-in-use': 'The email address is already in use by another account.',
  'auth/weak-password': `Password should be at least ${MIN_PASSWORD_LENGTH} characters.`,
  'auth/invalid-credential': 'No account has this email address and password.',
  'auth/wrong-password': 'The password is invalid.',
  'auth/user-token-expired': 'The sign-in has expired.',
} satisfies Record<string, string>;

export class AccountError extends Error implements AccountRefusal {
  constructor(readonly code: keyof typeof REFUSALS) {
    super(REFUSALS[code]);
  }
}

/** The accounts of this computer, for a copy of the application without a hosted account service. */
export class LocalAccounts {
  readonly #accounts: AccountRepository;
  readonly #now: () => number;

  /**
   * The repository gets the same clock, so one injected `now` governs both.
   */
  constructor(folder: string, now: () => number = Date.now) {
    this.#now = now;
    this.#accounts = new AccountRepository(folder, now);
  }

  hasAccounts(): boolean {
    return !this.#accounts.isEmpty;
  }

  async signUp({ email, password }: Credentials): Promise<Session> {
    // Checked before hashing too, so that a bad or taken address is refused without that cost.
    const address = this.#freeAddress(email);
    requireStrength(password);
    const hash = await hashPassword(password);
    // Hashing takes a moment, in which the same address may have signed up.
    this.#freeAddress(address);
    // Nothing is awaited from the second address check to `add`, so no other sign-up can slip in
    // between.
    const time = this.#time();
    const account: StoredAccount = {
      uid: randomUUID(),
      email: address,
      displayName: null,
      phoneNumber: null,
      photoUrl: null,
      password: hash,
      createdAt: time,
      lastLoginAt: time,
    };
    this.#accounts.add(account);
    return { token: this.#accounts.startSession(account.uid), account: describe(account) };
  }

  async signIn({ email, password }: Credentials): Promise<Session> {
    const account = this.#accounts.findByEmail(normalize(email));
    // Runs even when no account was found, and both failures give the same code, so neither the
    // time nor the answer tells them apart.
    const isRight = await passwordMatches(password, account?.password);
    if (!account || !isRight) throw new AccountError('auth/invalid-credential');
    const lastLoginAt = this.#time();
    this.#accounts.update(account.uid, { lastLoginAt });
    return { token: this.#accounts.startSession(account.uid), account: describe({ ...account, lastLoginAt }) };
  }

  signOut(token: string): null {
    this.#accounts.endSession(token);
    return null;
  }

  account(token: string): Account {
    return describe(this.#signedIn(token));
  }

  updateProfile(token: string, { displayName, phoneNumber, photoUrl }: ProfileChange): Account {
    const { uid } = this.#signedIn(token);
    // An undefined field spreads `false`, which adds nothing, while null is written. So `{
    // displayName: null }` clears the name and leaves the phone number alone.
    this.#accounts.update(uid, {
      ...(displayName !== undefined && { displayName }),
      ...(phoneNumber !== undefined && { phoneNumber }),
      ...(photoUrl !== undefined && { photoUrl }),
    });
    return this.account(token);
  }

  async changePassword(token: string, { password, newPassword }: PasswordChange): Promise<Account> {
    const { uid } = await this.#confirmed(token, password);
    requireStrength(newPassword);
    this.#accounts.update(uid, { password: await hashPassword(newPassword) });
    // This session must survive, since the next line finds the account by its token.
    this.#accounts.endOtherSessions(uid, token);
    return this.account(token);
  }

  async changeEmail(token: string, { password, newEmail }: EmailChange): Promise<Account> {
    const { uid } = await this.#confirmed(token, password);
    // The address is checked while the argument is evaluated, so a refusal throws before `update`
    // is called.
    this.#accounts.update(uid, { email: this.#freeAddress(newEmail) });
    return this.account(token);
  }

  #signedIn(token: string): StoredAccount {
    const account = this.#accounts.findByToken(token);
    if (!account) throw new AccountError('auth/user-token-expired');
    return account;
  }

  /**
   * An expired session is reported before the password is looked at, so the two failures keep
   * different codes.
   */
  async #confirmed(token: string, password: string): Promise<StoredAccount> {
    const account = this.#signedIn(token);
    if (!(await passwordMatches(password, account.password))) throw new AccountError('auth/wrong-password');
    return account;
  }

  /** The address in the form in which accounts are found, when no account has it. */
  #freeAddress(email: string): string {
    const address = normalize(email);
    // Asks for one @ with something on both sides and no spaces: `me@localhost` passes, `a@b@c`
    // does not.
    if (!/^[^\s@]+@[^\s@]+$/.test(address)) throw new AccountError('auth/invalid-email');
    if (this.#accounts.findByEmail(address)) throw new AccountError('auth/email-already-in-use');
    return address;
  }

  #time(): string {
    return new Date(this.#now()).toISOString();
  }
}

/** Nothing can be sent from here, so every address counts as verified. */
function describe({ password, ...account }: StoredAccount): Account {
  return { ...account, emailVerified: true, providers: ['password'] };
}

function normalize(email: string): string {
  return email.trim().toLowerCase();
}

/**
 * Counts UTF-16 units, spaces included: five are refused, six pass.
 */
function requireStrength(password: string): void {
  if (password.length < MIN_PASSWORD_LENGTH) throw new AccountError('auth/weak-password');
}
