/** An account as the service that holds it tells of it. */
export interface Account {
  uid: string;
  email: string | null;
  displayName: string | null;
  /** A lasting address: a page shows it through `pageAddress`. */
  photoUrl: string | null;
  phoneNumber: string | null;
  emailVerified: boolean;
  /** The ways to sign in that are linked to the account: "password", "google.com", ... */
  providers: string[];
  createdAt?: string;
  lastLoginAt?: string;
}

export interface Credentials {
  email: string;
  password: string;
}

export interface ProfileChange {
  displayName?: string;
  phoneNumber?: string;
  photoUrl?: string | null;
}

export interface PasswordChange {
  password: string;
  newPassword: string;
}

export interface EmailChange {
  password: string;
  newEmail: string;
}

export interface Session {
  /** Proves who asks, until it expires. */
  token: string;
  account: Account;
}

/**
 * What the window asks of the accounts on this computer: each is a POST to `harbenlow://accounts/<name>`, its one
 * argument and its answer as JSON. All but the first three carry the session's token as bearer.
 */
export interface LocalAccountRequests {
  'has-accounts': () => boolean;
  'sign-up': (credentials: Credentials) => Session;
  'sign-in': (credentials: Credentials) => Session;
  'sign-out': () => null;
  account: () => Account;
  'update-profile': (change: ProfileChange) => Account;
  'change-password': (change: PasswordChange) => Account;
  'change-email': (change: EmailChange) => Account;
}

/** A refusal, with the code that the hosted service gives for the same case. */
export interface AccountRefusal {
  code: `auth/${string}`;
  message: string;
}
