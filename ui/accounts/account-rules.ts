/*
 * Builds the zod schemas for signing in, signing up and asking for a password reset. The email
 * rule is shared, and takes the text for an empty field as a parameter. Email and names are
 * trimmed before they are checked, and a successful parse yields the trimmed text.
 */
import { z } from 'zod';
import type { MessageKey } from '../locales/locale';
import { ruleText } from '../locales/use-message';
import { NO_OUTER_BLANKS, newPasswordRule } from './new-password';

/** What the forms accept. A rule names its text by its key; the first broken rule is shown. */

export const emailRule = (missing: MessageKey = 'Email is required') =>
  z
    .string()
    .trim()
    .min(1, missing)
    .regex(z.regexes.email, ruleText('Must be a valid email'))
    .max(255, ruleText('Must be at most 255 characters'));

/**
 * Blanks alone count as missing, since they are trimmed away before the minimum of 1 is checked.
 */
const nameRule = (missing: MessageKey) =>
  z.string().trim().min(1, missing).max(255, ruleText('Must be at most 255 characters'));

/**
 * Asks for six characters and no character classes, less than the sign-up form demands.
 */
export const signInRules = z.object({
  email: emailRule(),
  password: z
    .string()
    .min(1, ruleText('Password is required'))
    .regex(...NO_OUTER_BLANKS)
    .min(6, ruleText('Password must be at least 6 characters')),
});

export const signUpRules = z.object({
  firstname: nameRule('First Name is required'),
  lastname: nameRule('Last Name is required'),
  company: z.string(),
  email: emailRule(),
  password: newPasswordRule({
    missing: 'Password is required',
    length: 'Password must be at least 8 characters',
    uppercase: 'Password must contain an uppercase letter',
    lowercase: 'Password must contain a lowercase letter',
    digit: 'Password must contain a number',
    special: 'Password must contain a special character',
  }),
});

export const forgotPasswordRules = z.object({ email: emailRule() });
