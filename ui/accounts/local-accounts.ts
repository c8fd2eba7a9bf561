/*
 * Serves the same account interface as the hosted service, but through requests to addresses of
 * the application's own scheme. A session token proves who is asking; it is held in memory and in
 * one of the browser's two storages, and goes along as a header. Registering the listener starts
 * the restoring of an earlier session. Sign-up, sign-in and sign-out then change token, account
 * and listener together, while the other changes just replace the current account.
 */
import { pageAddress } from '../../bridge/page-address';
import type { Account, AccountRefusal, LocalAccountRequests, ProfileChange, Session } from '../../common/accounts';
import { keepInBrowser } from '../config/browser-storage';
import type { AccountService, EmailChangeState } from './account-service';
import { errorCode } from './auth-errors';

const TOKEN_KEY = 'harbenlow-session';

class LocalAccountError extends Error {
  constructor(
    readonly code: AccountRefusal['code'],
    message: string,
  ) {
    super(message);
  }
}

/** The accounts on this computer, which the main process keeps. */
export class LocalAccounts implements AccountService {
  current: Account | null = null;
  /**
   * A session meant for this window wins over a remembered one. With neither, the token is null
   * and requests go out without the header.
   */
  #token = sessionStorage.getItem(TOKEN_KEY) ?? localStorage.getItem(TOKEN_KEY);
  #listener: ((account: Account | null) => void) | undefined;

  onChange(listener: (account: Account | null) => void): void {
    // There is room for one listener; a second call replaces the first.
    this.#listener = listener;
    // Starts after the listener is in place, so that it hears the result.
    void this.#restore();
  }

  async idToken(): Promise<string | null> {
    return this.#token;
  }

  hasAccounts(): Promise<boolean> {
    return this.#request('has-accounts');
  }

  async signUp(email: string, password: string): Promise<Account> {
    return this.#enter(await this.#request('sign-up', { email, password }), localStorage);
  }

  async signIn(email: string, password: string, remember: boolean): Promise<Account> {
    // Remembering decides where the token is written: local storage survives a restart, session
    // storage does not.
    return this.#enter(await this.#request('sign-in', { email, password }), remember ? localStorage : sessionStorage);
  }

  async signOut(): Promise<void> {
    // Needs the token, so it runs before the token is forgotten. If the request fails, the user
    // stays signed in here.
    await this.#request('sign-out');
    this.#leave();
  }

  async reload(): Promise<Account | null> {
    // Keeps quiet while nobody is signed in. The listener is not told, so a caller must use the
    // returned account.
    if (this.current) this.current = await this.#request('account');
    return this.current;
  }

  async updateProfile(change: ProfileChange): Promise<void> {
    this.current = await this.#request('update-profile', change);
  }

  async changePassword(password: string, newPassword: string): Promise<void> {
    this.current = await this.#request('change-password', { password, newPassword });
  }

  async changeEmail(password: string, newEmail: string): Promise<EmailChangeState> {
    this.current = await this.#request('change-email', { password, newEmail });
    return 'changed';
  }

  async storePhoto(photo: File): Promise<string> {
    // The answer to the upload is the rest of the photo's address.
    return `harbenlow://accounts/${await this.#send('POST', 'photos', photo)}`;
  }

  async deletePhoto(url: string): Promise<void> {
    // Takes off the prefix that storePhoto put on, since #send adds it again.
    await this.#send('DELETE', url.replace('harbenlow://accounts/', ''));
  }

  /** Every address here counts as verified. */
  async sendVerification(): Promise<void> {}

  async sendPasswordReset(): Promise<void> {
    throw new Error('From this computer no email can be sent.');
  }

  /**
   * Three members of the interface share one function that rejects, so callers meet a coded error
   * rather than a missing method.
   */
  signInWithGoogle = refuseProvider;
  linkGoogle = refuseProvider;
  unlink = refuseProvider;

  async #restore(): Promise<void> {
    if (this.#token) {
      try {
        this.current = await this.#request('account');
      } catch (error) {
        // Just this refusal makes the token worthless. After any other failure it is kept, so the
        // next start can try again.
        if (errorCode(error) === 'auth/user-token-expired') this.#forgetToken();
      }
    }
    // Runs with or without a token and after a failure too, so whoever waits for the first answer
    // gets one, null if nobody is signed in.
    this.#listener?.(this.current);
  }

  #enter({ token, account }: Session, storage: Storage): Account {
    // Empties both storages first. Otherwise signing in without being remembered could leave an
    // older token in local storage, to be picked up at the next start.
    this.#forgetToken();
    keepInBrowser(TOKEN_KEY, token, storage);
    this.#token = token;
    this.current = account;
    // Comes last, so a listener that asks for the token or the current account finds the new ones.
    this.#listener?.(account);
    return account;
  }

  #leave(): void {
    this.#forgetToken();
    this.current = null;
    this.#listener?.(null);
  }

  #forgetToken(): void {
    this.#token = null;
    sessionStorage.removeItem(TOKEN_KEY);
    localStorage.removeItem(TOKEN_KEY);
  }

  /**
   * The name fixes the types of both request and answer. Requests without an argument, such as
   * 'sign-out', are sent with no body.
   */
  #request<Name extends keyof LocalAccountRequests>(
    name: Name,
    ...[request]: Parameters<LocalAccountRequests[Name]>
  ): Promise<ReturnType<LocalAccountRequests[Name]>> {
    return this.#send('POST', name, request && JSON.stringify(request));
  }

  async #send<Answer>(method: string, path: string, body?: BodyInit): Promise<Answer> {
    const headers: HeadersInit = this.#token ? { Authorization: `Bearer ${this.#token}` } : {};
    const response = await fetch(pageAddress(`harbenlow://accounts/${path}`), { method, headers, body });
    // A successful answer is parsed as JSON, so each one must have a JSON body, even where the
    // caller ignores it.
    if (response.ok) return response.json();
    // Status 400 alone carries a refusal with a code. Anything else becomes a plain error without
    // one.
    if (response.status !== 400) throw new Error(`The accounts answered ${response.status}`);
    const { code, message }: AccountRefusal = await response.json();
    throw new LocalAccountError(code, message);
  }
}

async function refuseProvider(): Promise<never> {
  throw new LocalAccountError('auth/operation-not-allowed', 'Accounts on this computer know only email and password.');
}
