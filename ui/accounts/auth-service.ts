/*
 * Passes the requests of the account screens to the account service and shows their course in the
 * auth store. The requests run through `#operation`, which sets the loading flag, waits for the
 * service and records a failure; `refreshUser` stands apart and turns a failure into false. Who is
 * signed in arrives by another path: the listener registered at construction hands accounts to
 * `#followAccount`, which updates the store and has the cloud told of the user.
 */
import type { Account } from '../../common/accounts';
import { keepInBrowser } from '../config/browser-storage';
import { analytics } from '../services/analytics';
import { sendToCloud } from '../services/api';
import { type AccountService, GOOGLE } from './account-service';
import { accounts } from './accounts';
import { errorCode, errorForLog, getAuthErrorMessage } from './auth-errors';
import { type AuthState, useAuthStore } from './auth-store';
import { DEFAULT_ROLE, type UserProfile } from './user-profile';

const REMEMBER_ME_KEY = 'rememberMe';

/** Carries out what the account screens ask for, and keeps the auth store in step with the account service. */
class AuthService {
  rememberMe = false;
  /** The cloud learns of each user once a run: the request that tells it, and for whom. */
  #syncPromise: Promise<void> | null = null;
  /**
   * Stays set when a request fails, as only the promise is cleared then.
   */
  #syncUid: string | null = null;
  readonly #accounts: Promise<AccountService>;

  constructor(accounts: Promise<AccountService>) {
    this.#accounts = accounts;
    // Not awaited, and it catches its own failures. It pauses at its first `await`, so the next
    // line has read the stored choice before an account can be reported, and the first profile
    // already carries it.
    void this.#initializeAuthListener();
    this.#loadRememberMeFromStorage();
  }

  signInWithEmailAndPassword(email: string, password: string, rememberMe = false): Promise<Account> {
    return this.#operation(async (accounts) => {
      // Comes before the sign-in, because the listener may build the profile while that is still
      // under way and copies `rememberMe` into it.
      this.#setRememberMeStorage(rememberMe);
      const account = await accounts.signIn(email, password, rememberMe);
      analytics.logAuthEvent('login', 'email');
      return account;
    });
  }

  signInWithGoogle(): Promise<Account> {
    return this.#operation(async (accounts) => {
      const account = await accounts.signInWithGoogle();
      // The sign-in does not wait for this request, and its failure ends in the console.
      void this.#handleSSOUserSetup(account);
      analytics.logAuthEvent('login', 'google');
      return account;
    }, 'google');
  }

  async register(email: string, password: string, firstName: string, lastName: string): Promise<Account> {
    const step = analytics.logOnboardingStep;
    step('registration_start', 'started');
    return this.#operation(async (accounts) => {
      const account = await accounts.signUp(email, password);
      const displayName = [firstName, lastName].filter(Boolean).join(' ');
      if (displayName) {
        await accounts.updateProfile({ displayName });
        // Brings the new name into the store; a profile built before the update shows "User". A
        // failed reload does not stop the registration, since `refreshUser` does not throw.
        await this.refreshUser();
      }
      await accounts.sendVerification();
      if (displayName) void this.#postNames({ firstName, lastName, displayName }, 'user profile');
      analytics.logAuthEvent('signup', 'email');
      step('registration_complete');
      step('email_verification_sent');
      return account;
    }).catch((error) => {
      // `#operation` has already put the message into the store, so this notes the step and passes
      // the error on.
      step('registration_start', 'failed');
      throw error;
    });
  }

  signOut(): Promise<void> {
    return this.#operation(async (accounts) => {
      // Logged first, while analytics still holds this user: the store hands it the change of user
      // at sign-out.
      analytics.logAuthEvent('logout');
      // Lets the next sign-in tell the cloud again, even for the same user.
      this.#forgetSync();
      await accounts.signOut();
      this.#setRememberMeStorage(false);
    });
  }

  resetPassword(email: string): Promise<void> {
    return this.#operation(async (accounts) => {
      await accounts.sendPasswordReset(email);
      analytics.logAuthEvent('password_reset');
    });
  }

  updateProfile(fields: Partial<UserProfile>): Promise<void> {
    return this.#operation(async (accounts) => {
      requireAccount(accounts);
      // `||` skips empty strings as well: an empty `name` gives way to `displayName`.
      const displayName = fields.name || fields.displayName;
      const photoUrl = fields.avatar || fields.image;
      await accounts.updateProfile({ displayName, photoUrl, phoneNumber: fields.phoneNumber });
      // Reached once the service has accepted the change, so a refused one never shows in the
      // store.
      useAuthStore.getState().updateProfile(fields);
    });
  }

  linkAccount(provider: string): Promise<Account> {
    return this.#operation(async (accounts) => {
      requireAccount(accounts);
      // Thrown inside the operation, so the user reads it too, as "Unsupported provider."
      if (provider !== GOOGLE) throw new Error('Unsupported provider');
      return accounts.linkGoogle();
    });
  }

  unlinkAccount(provider: string): Promise<Account> {
    return this.#operation(async (accounts) => {
      requireAccount(accounts);
      return accounts.unlink(provider);
    });
  }

  /** Takes over what the account service knows by now. True when the e-mail address is verified. */
  async refreshUser(): Promise<boolean> {
    // False may mean unverified, signed out or failed; the caller can't tell which. With nobody
    // signed in the store stays as it is.
    try {
      const account = await (await this.#accounts).reload();
      if (!account) return false;
      useAuthStore.getState().login(this.createUserProfile(account));
      return account.emailVerified;
    } catch (error) {
      console.error('Error refreshing user:', errorForLog(error));
      return false;
    }
  }

  /**
   * Builds the profile from scratch with the default role and no permissions, so a login replaces
   * what the store held before. An account without a name is called "User", while `displayName`
   * stays undefined.
   */
  createUserProfile(account: Account): UserProfile {
    // Stands in for times that the account lacks.
    const now = new Date().toISOString();
    const photo = account.photoUrl ?? undefined;
    return {
      id: account.uid,
      email: account.email ?? '',
      name: account.displayName || 'User',
      displayName: account.displayName || undefined,
      avatar: photo,
      image: photo,
      phoneNumber: account.phoneNumber ?? undefined,
      emailVerified: account.emailVerified,
      role: DEFAULT_ROLE,
      permissions: [],
      providers: account.providers,
      createdAt: account.createdAt ?? now,
      lastLoginAt: account.lastLoginAt ?? now,
      rememberMe: this.rememberMe,
    };
  }

  async #initializeAuthListener(): Promise<void> {
    try {
      (await this.#accounts).onChange((account) => this.#followAccount(account));
    } catch (error) {
      // Without the account service nobody can be signed in: the sign-in form opens and says why.
      useAuthStore.getState().logout();
      // Must follow `logout`, which clears the error in the store and would wipe out this message.
      this.#handleError(error);
    }
  }

  #followAccount(account: Account | null): void {
    const { login, logout } = useAuthStore.getState();
    if (!account) {
      console.log('Nobody is signed in.');
      this.#forgetSync();
      logout();
      return;
    }
    // The same user reported again keeps the request already made. Reports of Kim, Kim and Ada
    // lead to two requests if none fails.
    if (this.#syncUid !== account.uid) {
      this.#syncPromise = null;
      this.#syncUid = account.uid;
    }
    console.log('Signed in:', account.uid, account.displayName, account.providers[0]);
    login(this.createUserProfile(account));
    this.#syncUserProfileWithBackend();
  }

  #forgetSync(): void {
    this.#syncPromise = null;
    this.#syncUid = null;
  }

  /**
   * A request that is still running counts as made, so quick repeats start no second one. The
   * failure handler compares with `request`, because another user may have signed in meanwhile and
   * theirs must stay noted.
   */
  #syncUserProfileWithBackend(): void {
    if (this.#syncPromise) return;
    const request: Promise<void> = postProfile().catch((error: unknown) => {
      // The next report of this user tries again.
      if (this.#syncPromise === request) this.#syncPromise = null;
      const cause = errorForLog(error);
      console.warn('Failed to sync user profile with backend:', cause);
      analytics.logError('api_error', `auth sync failed: ${cause}`);
    });
    // Runs before the handler above can, since a rejection is handled after this method has
    // returned.
    this.#syncPromise = request;
  }

  #handleSSOUserSetup({ displayName }: Account): Promise<void> {
    return this.#postNames({ displayName }, 'SSO user profile');
  }

  /**
   * Catches its own failures, which is why callers may let it run without waiting.
   */
  async #postNames(names: Record<string, string | null>, what: string): Promise<void> {
    try {
      await postProfile(names);
    } catch (error) {
      console.error(`Failed to sync ${what} to API:`, errorForLog(error));
    }
  }

  /** Runs one account operation: the store shows that it runs, and what went wrong. */
  async #operation<Result>(
    work: (accounts: AccountService) => Promise<Result>,
    loading: AuthState['loading'] = true,
  ): Promise<Result> {
    const { setLoading } = useAuthStore.getState();
    // Starting an operation also clears the error of the one before.
    setLoading(loading);
    try {
      // The `await` keeps a rejection inside this `try`; without it the handler below would be
      // passed by and the loading flag would drop too early.
      return await work(await this.#accounts);
    } catch (error) {
      // The user has closed Google's window, so this is no failure to report.
      if (loading === 'google' && errorCode(error) === 'auth/popup-closed-by-user') {
        // Skips `#handleError`, so the store gets no message; the caller still sees a rejection.
        throw new Error('Authentication was cancelled. Please try again.');
      }
      this.#handleError(error);
      throw error;
    } finally {
      // Switching the flag off leaves the error alone, so a message set above stays readable.
      setLoading(false);
    }
  }

  #handleError(error: unknown): void {
    console.error('Firebase Auth Error:', errorForLog(error));
    useAuthStore.getState().setError(getAuthErrorMessage(error));
  }

  #loadRememberMeFromStorage(): void {
    // A key that was never stored reads as null and so counts as false.
    this.rememberMe = localStorage.getItem(REMEMBER_ME_KEY) === 'true';
  }

  /**
   * Changes the field, the browser's storage and the profile in the store together. With nobody
   * signed in the store has no profile to change.
   */
  #setRememberMeStorage(rememberMe: boolean): void {
    this.rememberMe = rememberMe;
    keepInBrowser(REMEMBER_ME_KEY, JSON.stringify(rememberMe));
    useAuthStore.getState().setRememberMe(rememberMe);
  }
}

/**
 * Created when this module loads, which is also when listening for accounts begins.
 */
export const authService = new AuthService(accounts);

/**
 * Called inside `#operation`, so its error reaches the store as well as the caller.
 */
function requireAccount({ current }: AccountService): void {
  if (!current) throw new Error('No authenticated user');
}

/**
 * The sync of a reported user passes no fields; registration and the Google sign-in pass names.
 */
async function postProfile(fields?: Record<string, string | null>): Promise<void> {
  await sendToCloud(['users', 'profile'], { method: 'POST', body: fields });
}
