import { formatPlayTime } from '../../kit/format-play-time';

/** "4:05", and "42s" below a minute. */
export function formatPlayLength(seconds: number): string {
  const whole = Math.round(seconds);
  return whole < 60 ? `${whole}s` : formatPlayTime(whole);
}

/** "2h 5m", and "48m" below an hour. */
export function formatSetDuration(seconds: number): string {
  const whole = Math.round(seconds / 60);
  const hours = Math.floor(whole / 60);
  const minutes = `${whole % 60}m`;
  return hours > 0 ? `${hours}h ${minutes}` : minutes;
}
