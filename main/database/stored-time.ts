/**
 * How the library keeps a moment: UTC text as in "2025-03-07 09:04:05.123". Every writer uses this one form where rows
 * are compared or kept apart by their time, so that the order of the texts is the order of the moments.
 */
export function toStoredTime(moment: Date): string {
  return moment.toISOString().slice(0, -1).replace('T', ' ');
}

/** Reads a moment written by this application, by SQLite's own clock or in the ISO form with its zone. */
export function fromStoredTime(text: string): Date {
  const iso = text.replace(' ', 'T');
  return new Date(/(?:Z|[+-]\d\d:?\d\d)$/i.test(iso) ? iso : `${iso}Z`);
}
