import { z } from 'zod';
import type { MessageKey } from '../locales/locale';
import { ruleText } from '../locales/use-message';

/** What a new password needs. The check of each form, the ticks beside its field and the meter below it ask here. */
export const NEW_PASSWORD = {
  // Blanks at the ends do not count: the sign-in form refuses them.
  length: /^\S.{6,}\S$/s,
  uppercase: /[A-Z]/,
  lowercase: /[a-z]/,
  digit: /[0-9]/,
  special: /[!-/:-@[-`{-~]/,
};

export const NO_OUTER_BLANKS = [/^\S(.*\S)?$/s, ruleText('Password cannot start or end with spaces')] as const;

type Words = Record<keyof typeof NEW_PASSWORD | 'missing', MessageKey>;

/** The same rule for every form, each with words of its own. */
export const newPasswordRule = (words: Words) =>
  z
    .string()
    .min(1, words.missing)
    .regex(...NO_OUTER_BLANKS)
    .regex(NEW_PASSWORD.length, words.length)
    .regex(NEW_PASSWORD.uppercase, words.uppercase)
    .regex(NEW_PASSWORD.lowercase, words.lowercase)
    .regex(NEW_PASSWORD.digit, words.digit)
    .regex(NEW_PASSWORD.special, words.special);
