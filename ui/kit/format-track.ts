/*
 * Turns raw track numbers into short display text; a missing or zero duration, size or sample rate
 * becomes a dash.
 */
import { formatPlayTime } from './format-play-time';

const MEGABYTE = 1024 ** 2;

export function formatDuration(seconds: number | undefined): string {
  return seconds && seconds > 0 ? formatPlayTime(seconds) : '-';
}

export function formatFileSize(bytes: number | undefined): string {
  if (!bytes) return '-';
  const megabytes = bytes / MEGABYTE;
  // Gigabytes begin at 1000 MB, not 1024, so 1000 MB reads "1.0 GB" (1000 / 1024 = 0.98).
  return megabytes < 1000 ? `${megabytes.toFixed(1)} MB` : `${(megabytes / 1024).toFixed(1)} GB`;
}

export function formatSampleRate(hertz: number | undefined): string {
  if (!hertz) return '-';
  return hertz < 1000 ? `${hertz} Hz` : `${(hertz / 1000).toFixed(1)} kHz`;
}

/** Whole stars out of five. */
export function ratingStars(rating: number): string {
  // The clamp keeps both repeat counts from going negative, which would throw.
  const stars = Math.min(Math.max(Math.round(rating), 0), 5);
  return '★'.repeat(stars) + '☆'.repeat(5 - stars);
}
