/*
 * Holds the account forms, the strength meter and the error texts to what the user should read.
 * Tables of input run through the real rules, and `complaints` reduces a failed parse to one
 * message per field. One table feeds the same new password to three forms and the meter, so that a
 * rule changed in one place alone is noticed.
 */
import { describe, expect, test } from 'vitest';
import type { z } from 'zod';
import { signInRules, signUpRules } from './account-rules';
import { getAuthErrorMessage } from './auth-errors';
import { passwordStrengthLevel, passwordStrengthScore } from './password-strength';
import { changeEmailRules, changePasswordRules, tabPasswordRules } from './settings/credential-rules';

/** The message that a form shows below each field. */
function complaints(rules: z.ZodType, values: object): Record<string, string> {
  // `safeParse` reports instead of throwing; accepted values have no error and give an empty list.
  const issues = rules.safeParse(values).error?.issues ?? [];
  // For a repeated key `Object.fromEntries` keeps the last entry, so the reversed order lets the
  // first broken rule win. An empty email breaks both the minimum length and the pattern, and
  // "Email is required" remains.
  return Object.fromEntries(issues.toReversed().map(({ path, message }) => [path[0], message]));
}

/**
 * The password is missing here on purpose: the rows add their own, and the other fields break no
 * rule.
 */
const signUp = { firstname: 'Kim', lastname: 'Miller', company: '', email: 'kim@example.com' };
const change = { currentPassword: 'Old-1', confirmPassword: '' };

describe('each form tells the first rule that a field breaks', () => {
  // The comparison covers the whole map, so a complaint about a field that is not listed fails
  // too, and `{}` means that the form accepts the values. The blanks around the address pass
  // because the rule trims before it matches.
  test.each([
    [signInRules, { email: '', password: '' }, { email: 'Email is required', password: 'Password is required' }],
    [signInRules, { email: ' kim@example.com ', password: 'sixsix' }, {}],
    [
      signInRules,
      { email: 'kim', password: 'sixsix ' },
      {
        email: 'Must be a valid email',
        password: 'Password cannot start or end with spaces',
      },
    ],
    [signUpRules, { ...signUp, password: 'abcdefgh' }, { password: 'Password must contain an uppercase letter' }],
    [signUpRules, { ...signUp, password: 'Abcdefg1' }, { password: 'Password must contain a special character' }],
    [signUpRules, { ...signUp, password: 'Abcdefg1?' }, {}],
    [tabPasswordRules, { old: 'x', password: 'Abcdefg1-', confirm: 'Abcdefg1' }, { confirm: "Passwords don't match." }],
    [
      tabPasswordRules,
      { old: '', password: 'Abcdefg1-', confirm: 'Abcdefg1' },
      { old: 'Old Password is required', confirm: "Passwords don't match." },
    ],
    [
      changePasswordRules,
      { ...change, newPassword: 'Abcdefg1' },
      {
        newPassword: 'Password must contain at least one special character',
        confirmPassword: 'Please confirm your password',
      },
    ],
    [
      changePasswordRules,
      { currentPassword: 'Abcdefg1_', newPassword: 'Abcdefg1_', confirmPassword: 'Abcdefg1_' },
      {
        newPassword: 'New password must be different from current password',
      },
    ],
    [
      changeEmailRules('kim@example.com'),
      { newEmail: 'kim@example.com', currentPassword: 'x' },
      {
        newEmail: 'New email must be different from current email',
      },
    ],
  ])('%#: %o', (rules, values, expected) => expect(complaints(rules, values)).toEqual(expected));
});

// The generated passwords are eight characters long, such as "Abcdef1!", so they just meet the
// minimum length and the special character decides.
test.each([
  ['Abcdefg1', false],
  ['Abcdef1 ', false],
  ['abcdef1!', false],
  // Every special character that one of the forms has ever taken.
  ...[...'!@#$%^&*()-_=+{};:,<.>?"|'].map((special): [string, boolean] => [`Abcdef1${special}`, true]),
])('all forms and the meter say the same of the new password "%s"', (password, isAccepted) => {
  // The other fields are filled so that they break nothing: the old password differs from the new
  // one and the confirmation equals it. A refusal can then come from the new password alone.
  const forms = [
    signUpRules.safeParse({ ...signUp, password }),
    tabPasswordRules.safeParse({ old: 'x', password, confirm: password }),
    changePasswordRules.safeParse({ currentPassword: 'x', newPassword: password, confirmPassword: password }),
  ];
  expect(forms.map(({ success }) => success)).toEqual([isAccepted, isAccepted, isAccepted]);
  expect(passwordStrengthScore(password) === 5).toBe(isAccepted);
});

// Eight characters with both cases and a digit still read "Weak"; at the same length a special
// character lifts the label to "Strong".
test.each([
  ['', 'Poor'],
  ['abcdef', 'Poor'],
  ['abcdefgh', 'Weak'],
  ['Abcdefgh', 'Weak'],
  ['Abcdefg1', 'Weak'],
  ['Abcdef1!', 'Strong'],
])('the password "%s" counts as %s', (password, label) =>
  expect(passwordStrengthLevel(passwordStrengthScore(password)).label).toBe(label),
);

// A known code wins over the message. Without one the message is stripped: the second row loses
// its prefix and its code in brackets, then gets its full stop back.
test.each([
  [Object.assign(new Error('whatever'), { code: 'auth/weak-password' }), 'Password is too weak.'],
  [new Error('Firebase: The moon is in the way (auth/moon).'), 'The moon is in the way.'],
  [new Error('Firebase: Error (auth/internal-error).'), 'An error occurred during authentication.'],
  [new Error('Really?'), 'Really?'],
  [undefined, 'An error occurred during authentication.'],
])('%o reads "%s"', (error, message) => expect(getAuthErrorMessage(error)).toBe(message));
