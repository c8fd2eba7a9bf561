import type { Text } from '../../locales/use-text';
import { formatPlayTime } from './format-play-time';

export function formatDuration(seconds: number | undefined): string {
  return seconds && seconds > 0 ? formatPlayTime(seconds) : '-';
}

/** In megabytes, or gigabytes from a thousand on, so that the sizes of a list compare at a glance. */
export function formatFileSize(bytes: number | undefined, text: Text): string {
  if (!bytes) return '-';
  const unit = bytes < 1000 * 1024 ** 2 ? 2 : 3;
  return text('file-size.value', { value: bytes / 1024 ** unit, unit });
}

/** In the largest unit that it fills, up to terabytes. */
export function formatStorage(bytes: number, text: Text): string {
  const unit = bytes > 0 ? Math.min(4, Math.floor(Math.log2(bytes) / 10)) : 0;
  return text('file-size.value', { value: bytes / 1024 ** unit, unit });
}

/** To two decimals, in the largest unit that it fills, up to gigabytes. */
export function formatByteSize(bytes: number, text: Text): string {
  const unit = bytes > 0 ? Math.min(3, Math.floor(Math.log2(bytes) / 10)) : 0;
  return text('byte-size', { value: Math.round((bytes / 1024 ** unit) * 100) / 100, unit });
}

export function formatSampleRate(hertz: number | undefined, text: Text): string {
  if (!hertz) return '-';
  return hertz < 1000 ? `${hertz} Hz` : text('sample-rate.value', { value: hertz / 1000 });
}

/** Names a song in a line of text. */
export function songName({ artist, title }: { artist?: string | null; title?: string | null }, text: Text): string {
  return `${artist || text('unknown-artist')} - ${title || text('unknown-title')}`;
}

/** Whole stars out of five. */
export function ratingStars(rating: number): string {
  const stars = Math.min(Math.max(Math.round(rating), 0), 5);
  return '★'.repeat(stars) + '☆'.repeat(5 - stars);
}
