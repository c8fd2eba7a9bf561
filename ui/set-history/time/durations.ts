import { formatPlayTime } from '../../kit/values/format-play-time';
import type { Text } from '../../locales/use-text';

/** "4:05", and "42s" below a minute. */
export function formatPlayLength(seconds: number): string {
  const whole = Math.round(seconds);
  return whole < 60 ? `${whole}s` : formatPlayTime(whole);
}

/** "2h 5m", and "48m" below an hour, as the window's language writes them. */
export function formatSetDuration(seconds: number, text: Text): string {
  const whole = Math.round(seconds / 60);
  return text(whole < 60 ? 'set-duration.minutes' : 'set-duration.hours', {
    hours: Math.floor(whole / 60),
    minutes: whole % 60,
  });
}
