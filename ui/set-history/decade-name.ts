import type { useText } from '../locales/use-text';

/** What the answers of the main process call the decade of tracks without a year. */
export const UNKNOWN_DECADE = 'Unknown';

export function decadeName(decade: string, text: ReturnType<typeof useText>): string {
  return decade === UNKNOWN_DECADE ? text('unknown-decade') : decade;
}
