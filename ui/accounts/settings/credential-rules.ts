/*
 * Holds the zod schemas against which the credential forms check their input before anything is
 * sent. Rules for one field sit on that field, while comparisons of two fields are refinements of
 * the whole object and name in path the field that shows the error.
 */
import { z } from 'zod';
import { ruleText } from '../../locales/use-message';
import { emailRule } from '../account-rules';
import { newPasswordRule } from '../new-password';

/** The rules of the forms that change a password or an address. Each form has its own words for them. */

const STRONG_PASSWORD =
  'Password must contain at least 8 characters, one uppercase, one number and one special case character';

/** Two fields are compared even while another one breaks a rule. */
const always = () => true;

/**
 * Five of the password rules share one sentence, so the user reads the full requirement whichever
 * part is broken.
 */
export const tabPasswordRules = z
  .object({
    old: z.string().min(1, ruleText('Old Password is required')),
    password: newPasswordRule({
      missing: 'New Password is required',
      length: STRONG_PASSWORD,
      uppercase: STRONG_PASSWORD,
      lowercase: STRONG_PASSWORD,
      digit: STRONG_PASSWORD,
      special: STRONG_PASSWORD,
    }),
    confirm: z.string().min(1, ruleText('Confirm Password is required')),
  })
  .refine(({ password, confirm }) => password === confirm, {
    path: ['confirm'],
    error: ruleText("Passwords don't match."),
    when: always,
  });

/**
 * Both comparisons can report at once, each on its own field. With 'Abcdef1!' in all three fields
 * the confirmation matches, yet newPassword gets an error for equalling the current one.
 */
export const changePasswordRules = z
  .object({
    currentPassword: z.string().min(1, ruleText('Current password is required')),
    newPassword: newPasswordRule({
      missing: 'New password is required',
      length: 'Password must be at least 8 characters',
      uppercase: 'Password must contain uppercase letters',
      lowercase: 'Password must contain lowercase letters',
      digit: 'Password must contain at least one number',
      special: 'Password must contain at least one special character',
    }),
    confirmPassword: z.string().min(1, ruleText('Please confirm your password')),
  })
  .refine(({ currentPassword, newPassword }) => newPassword !== currentPassword, {
    path: ['newPassword'],
    error: ruleText('New password must be different from current password'),
    when: always,
  })
  .refine(({ newPassword, confirmPassword }) => newPassword === confirmPassword, {
    path: ['confirmPassword'],
    error: ruleText('Passwords must match'),
    when: always,
  });

/**
 * A function, since the address to differ from is known only at run time. The comparison belongs
 * to newEmail itself, so an empty currentPassword does not hold it back and no when is needed.
 */
export const changeEmailRules = (currentEmail: string) =>
  z.object({
    newEmail: emailRule('New email is required').refine(
      (email) => email !== currentEmail,
      ruleText('New email must be different from current email'),
    ),
    currentPassword: z.string().min(1, ruleText('Current password is required')),
  });
