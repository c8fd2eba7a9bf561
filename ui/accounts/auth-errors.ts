/*
 * Turns whatever an account operation has thrown into a sentence for the user or a short text for
 * the log. Both look at the error's code first and at its message second. Values of any type may
 * come in: null or a thrown string ends in a general text.
 */
import type { MessageKey } from '../locales/locale';

const UNKNOWN: MessageKey = 'An error occurred during authentication.';

/** What the user reads for each error code of the account service. */
const AUTH_ERROR_MESSAGES: Record<string, MessageKey> = {
  'auth/user-not-found': 'No account found with this email address.',
  'auth/wrong-password': 'Incorrect password.',
  'auth/invalid-credential': 'Invalid email or password.',
  'auth/invalid-email': 'Invalid email address.',
  'auth/user-disabled': 'This account has been disabled.',
  'auth/email-already-in-use': 'An account with this email already exists.',
  'auth/weak-password': 'Password is too weak.',
  'auth/operation-not-allowed': 'This sign-in method is not enabled.',
  'auth/password-does-not-meet-requirements':
    'Password must contain at least 8 characters, including uppercase, lowercase, number, and special character.',
  'auth/too-many-requests': 'Too many failed attempts. Please try again later.',
  'auth/network-request-failed': 'Network error. Please check your connection.',
  'auth/timeout': 'Request timed out. Please try again.',
  'auth/popup-closed-by-user': 'Sign-in was cancelled.',
  'auth/popup-blocked': 'Sign-in popup was blocked. Please allow popups.',
  'auth/cancelled-popup-request': 'Sign-in was cancelled.',
  'auth/expired-action-code': 'This link has expired. Please request a new one.',
  'auth/invalid-action-code': 'This link is invalid or has already been used.',
  'auth/user-token-expired': 'Your session has expired. Please sign in again.',
  'auth/requires-recent-login': 'Please sign in again to complete this action.',
  'auth/credential-already-in-use': 'This account is already linked to another user.',
  'auth/account-exists-with-different-credential':
    'An account already exists with this email using a different sign-in method.',
  'auth/provider-already-linked': 'This sign-in method is already linked to your account.',
};

/**
 * A code without an entry in the table falls through to the error's own message, stripped of its
 * technical parts.
 */
export function getAuthErrorMessage(error: unknown): string {
  return AUTH_ERROR_MESSAGES[errorCode(error)] ?? cleanFirebaseErrorMessage(errorText(error));
}

/** "Firebase: Something broke (auth/internal)." becomes "Something broke." */
function cleanFirebaseErrorMessage(text: string | undefined): string {
  // The order matters little, but the anchors do: the prefix goes at the start, the bracketed code
  // at the end, and brackets in mid-sentence stay. "Firebase: Error (auth/internal-error)."
  // shrinks to "Error".
  const cleaned = (text ?? '')
    .replace(/^firebase:\s*/i, '')
    .replace(/\s*\([^()]*\)\s*\.?\s*$/, '')
    .trim();
  // The service's plain "Error" tells nobody anything.
  if (!cleaned || cleaned === 'Error') return UNKNOWN;
  // The full stop after the bracketed code was removed with it and is put back here. "Really?"
  // keeps its own mark.
  return /[.!?]$/.test(cleaned) ? cleaned : `${cleaned}.`;
}

/**
 * A code that is not a string, such as a number, counts as none. The empty result lets callers go
 * on with `||`.
 */
export function errorCode(error: unknown): string {
  const code = (error as { code?: unknown } | null | undefined)?.code;
  return typeof code === 'string' ? code : '';
}

/** For the log: the service's own error objects also carry addresses and tokens. */
export function errorForLog(error: unknown): string {
  // `||` instead of `??`, because a missing code arrives as an empty string.
  return errorCode(error) || errorText(error) || 'Unknown error';
}

/**
 * Objects that merely have a `message` yield nothing; they must be real errors.
 */
function errorText(error: unknown): string | undefined {
  return error instanceof Error ? error.message : undefined;
}
