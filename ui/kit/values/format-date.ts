import { dateLocale } from '../../locales/date-locale';

/** A day in the user's own way of writing it, without the time. */
export function formatDate(value: string | number | Date | null | undefined): string {
  if (!value) return '-';
  const date = new Date(value);
  return Number.isNaN(date.getTime()) ? '-' : date.toLocaleDateString(dateLocale());
}

/** With the time as well. */
export function formatDateTime(value: string | number | Date, dateStyle: 'short' | 'medium'): string {
  return new Date(value).toLocaleString(dateLocale(), { dateStyle, timeStyle: 'short' });
}
