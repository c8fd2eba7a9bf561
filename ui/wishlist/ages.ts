/*
 * Words the age of a wish and the time until the next search as message keys with values, which
 * leaves the translation to the caller. Both functions compare with the clock at the moment of the
 * call.
 */
import { formatDate } from '../kit/values/format-date';
import type { Wording } from '../locales/use-text';

const HOUR_MS = 3_600_000;
const DAY_MS = 24 * HOUR_MS;

/** How long a wish has been on the list. */
export function formatAddedAge(createdAt: string): Wording {
  // Counts full spans of 24 hours, not calendar days, so 23 hours ago is still today. A time ahead
  // of the clock counts as 0.
  const days = Math.max(0, Math.floor((Date.now() - Date.parse(createdAt)) / DAY_MS));
  if (days === 0) return ['wishlist.today'];
  if (days === 1) return ['wishlist.yesterday'];
  if (days < 7) return ['wishlist.days-ago', { count: days }];
  if (days < 30) return ['wishlist.weeks-ago', { count: Math.floor(days / 7) }];
  if (days < 365) return ['wishlist.months-ago', { count: Math.floor(days / 30) }];
  return ['wishlist.on-day', { day: formatDate(createdAt) }];
}

/** When the pools are searched next. */
export function formatNextCheck(nextDueAt: string): Wording {
  if (!nextDueAt) return ['wishlist.soon'];
  const wait = Date.parse(nextDueAt) - Date.now();
  // Rounded, so 12 hours already make 1 day and 36 hours make 2; hours are named only below that.
  const days = Math.round(wait / DAY_MS);
  const hours = Math.round(wait / HOUR_MS);
  if (days === 1) return ['wishlist.tomorrow'];
  if (days > 1) return ['wishlist.in-days', { count: days }];
  // Less than half an hour, or already past.
  if (hours < 1) return ['wishlist.shortly'];
  return hours === 1 ? ['wishlist.in-an-hour'] : ['wishlist.in-hours', { count: hours }];
}
