import { z } from 'zod';

/** What the forms accept. A rule's message is also its key in the tables of texts; the first broken rule is shown. */

const SPECIAL_CHARACTER = /[!@#$%^&*(),.?":{}|<>]/;

export const emailRule = (missing = 'Email is required') =>
  z
    .string()
    .trim()
    .min(1, missing)
    .regex(z.regexes.email, 'Must be a valid email')
    .max(255, 'Must be at most 255 characters');

const anyPassword = z
  .string()
  .min(1, 'Password is required')
  .regex(/^\S(.*\S)?$/s, 'Password cannot start or end with spaces');

const newPasswordRule = anyPassword
  .min(8, 'Password must be at least 8 characters')
  .regex(/[A-Z]/, 'Password must contain an uppercase letter')
  .regex(/[a-z]/, 'Password must contain a lowercase letter')
  .regex(/[0-9]/, 'Password must contain a number')
  .regex(SPECIAL_CHARACTER, 'Password must contain a special character');

const nameRule = (message: string) => z.string().trim().min(1, message).max(255, 'Must be at most 255 characters');

export const signInRules = z.object({
  email: emailRule(),
  password: anyPassword.min(6, 'Password must be at least 6 characters'),
});

export const signUpRules = z.object({
  firstname: nameRule('First Name is required'),
  lastname: nameRule('Last Name is required'),
  company: z.string(),
  email: emailRule(),
  password: newPasswordRule,
});

export const forgotPasswordRules = z.object({ email: emailRule() });
