import type { Account, ProfileChange } from '../../common/accounts';

export const GOOGLE = 'google.com';
export const FACEBOOK = 'facebook.com';

/** A changed address may still have to be verified, or may count only once a link sent to it has been opened. */
export type EmailChangeState = 'changed' | 'to-be-verified' | 'waiting-for-link';

/**
 * What the window asks of the service that holds the accounts. The hosted one answers when its settings are given,
 * else the one on this computer. Failures carry the hosted service's error codes ("auth/wrong-password").
 */
export interface AccountService {
  readonly current: Account | null;
  /** Tells who is signed in: once the sign-in of the last run is restored, then at every sign-in and sign-out. */
  onChange(listener: (account: Account | null) => void): void;
  /** What proves to the cloud who is signed in. */
  idToken(): Promise<string | null>;

  /** False while nobody could sign in: the accounts are those of this computer, and there is none yet. */
  hasAccounts(): Promise<boolean>;
  signUp(email: string, password: string): Promise<Account>;
  /** Without `remember` the sign-in ends with the window. */
  signIn(email: string, password: string, remember: boolean): Promise<Account>;
  signInWithGoogle(): Promise<Account>;
  signOut(): Promise<void>;

  /** Asks the service for the signed-in account as it is now. */
  reload(): Promise<Account | null>;
  updateProfile(change: ProfileChange): Promise<void>;
  linkGoogle(): Promise<Account>;
  unlink(provider: string): Promise<Account>;

  sendPasswordReset(email: string): Promise<void>;
  sendVerification(): Promise<void>;
  /** Both changes ask for the password in use. */
  changePassword(password: string, newPassword: string): Promise<void>;
  changeEmail(password: string, newEmail: string): Promise<EmailChangeState>;

  /** Keeps a picture for the signed-in account and yields its lasting address. */
  storePhoto(photo: File, onProgress?: (percent: number) => void): Promise<string>;
  /** Removes a picture that the signed-in account has stored, and no other. */
  deletePhoto(url: string): Promise<void>;
}
