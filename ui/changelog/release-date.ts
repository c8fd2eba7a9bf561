import { dateLocale } from '../locales/date-locale';

/** The day itself, wherever on earth it is read. */
export const formatReleaseDate = (date: string): string =>
  new Date(date).toLocaleDateString(dateLocale(), { timeZone: 'UTC', dateStyle: 'long' });
