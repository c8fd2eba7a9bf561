import type { Wording } from '../../locales/use-text';

const DAY_MS = 86_400_000;

/** In lists of tracks: "today", "3d ago", "2w ago". */
export function trackAge(date: Date | null | undefined): Wording {
  const days = daysSince(date);
  if (days < 1) return ['age.today'];
  if (days >= 7 && days < 30) return ['age.weeks', { count: Math.round(days / 7) }];
  return longAge(days);
}

/** In lists of what has gone out of sight: "0d ago", "12d ago". */
export function absence(date: Date | null | undefined): Wording {
  return longAge(daysSince(date));
}

/** In the sentence "Last played …". */
export function lastPlayedAge(date: Date | null): Wording {
  const days = daysSince(date);
  if (Number.isNaN(days)) return ['age.never'];
  return days < 1 ? ['age.today'] : longAge(days);
}

function longAge(days: number): Wording {
  if (Number.isNaN(days)) return ['age.none'];
  if (days < 30) return ['age.days', { count: days }];
  if (days < 365) return ['age.months', { count: Math.round(days / 30) }];
  // Rounded here, so that the word goes with the number that is shown: "il y a 2,0 ans".
  return ['age.years', { count: Math.round(days / 36.5) / 10 }];
}

/** Whole days; none for a date to come, and no number without a date. */
function daysSince(date: Date | null | undefined): number {
  return date ? Math.max(0, Math.floor((Date.now() - date.getTime()) / DAY_MS)) : Number.NaN;
}
