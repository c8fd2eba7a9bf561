/*
 * Turns a timestamp into a phrase such as "5 minutes ago", or into a date once seven days have
 * passed.
 */
import { formatDate } from '../kit/values/format-date';
import type { Text } from '../locales/use-text';

const MINUTE_MS = 60_000;

/** How long ago something was written. After a week its day says more. */
export function formatRelativeTime(date: string, text: Text, now = Date.now()): string {
  // Each unit is rounded down from the one before: 8700 minutes are 145 hours and so 6 days.
  const minutes = Math.floor((now - Date.parse(date)) / MINUTE_MS);
  const hours = Math.floor(minutes / 60);
  const days = Math.floor(hours / 24);
  // A date in the future gives negative minutes and so also reads as just now.
  if (minutes < 1) return text('support.just-now');
  if (hours < 1) return text('support.minutes-ago', { count: minutes });
  if (days < 1) return text('support.hours-ago', { count: hours });
  return days < 7 ? text('support.days-ago', { count: days }) : formatDate(date);
}
