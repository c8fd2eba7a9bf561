/*
 * Splits whole minutes into hours and a rest and picks the message key to match: 45 takes
 * belowAnHour, 120 gives hours alone, 90 gives 1 and 30.
 */
import type { MessageKey } from '../locales/locale';
import type { Wording } from '../locales/use-text';

/** "45m", "2h", "1h 30m". */
export function durationText(allMinutes: number, belowAnHour: MessageKey = 'ai.minutes'): Wording {
  const [hours, minutes] = [Math.floor(allMinutes / 60), allMinutes % 60];
  if (hours === 0) return [belowAnHour, { minutes }];
  return minutes === 0 ? ['ai.hours', { hours }] : ['ai.hours-and-minutes', { hours, minutes }];
}
