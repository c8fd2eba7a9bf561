import type { Text } from '../../locales/use-text';

/** What the answers of the main process call the decade of tracks without a year. */
export const UNKNOWN_DECADE = 'Unknown';

/** Says "1990s" in the window's language. */
export function decadeName(decade: string, text: Text): string {
  if (decade === UNKNOWN_DECADE) return text('unknown-decade');
  if (decade === 'Pre-1970s') return text('era-breakdown.oldest');
  return text('decade', { year: decade.replace('s', '') });
}
