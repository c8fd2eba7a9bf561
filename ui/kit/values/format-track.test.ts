/*
 * Checks the track formatters against the real English and French messages, so a changed message
 * text can fail a case here as well as changed arithmetic.
 */
import { createIntl } from 'react-intl';
import { expect, it } from 'vitest';
import { type Locale, loadLocaleMessages } from '../../locales/locale';
import type { Text } from '../../locales/use-text';
import {
  formatByteSize,
  formatDuration,
  formatFileSize,
  formatSampleRate,
  formatStorage,
  ratingStars,
} from './format-track';

/**
 * Awaited at the top level because the table of cases calls the formatters while the file loads.
 */
const english = await textsOf('en');
const french = await textsOf('fr');

async function textsOf(locale: Locale): Promise<Text> {
  const { formatMessage } = createIntl({ locale, messages: await loadLocaleMessages(locale) });
  return (id, values) => formatMessage({ id }, values);
}

// The values lie near the limits: 187.9 seconds are cut to 187, 1023 bytes stay below the first
// unit, and 2048 GB shows that `formatByteSize` stops at gigabytes where `formatStorage` goes on
// to terabytes.
it.each([
  [formatDuration(187.9), '3:07'],
  [formatDuration(undefined), '-'],
  [formatFileSize(1_572_864, english), '1.5 MB'],
  [formatFileSize(1024 ** 3, english), '1.0 GB'],
  [formatFileSize(575_668_224, french), '549,0 Mo'],
  [formatFileSize(0, english), '-'],
  [formatStorage(1023, english), '1,023 B'],
  [formatStorage(1536, english), '1.5 KB'],
  [formatStorage(3 * 1024 ** 4, french), '3,0 To'],
  [formatByteSize(0, english), '0 Bytes'],
  [formatByteSize(1023, english), '1,023 Bytes'],
  [formatByteSize(1536, english), '1.5 KB'],
  [formatByteSize(5 * 1024 ** 3, french), '5 Go'],
  [formatByteSize(2048 * 1024 ** 3, english), '2,048 GB'],
  [formatSampleRate(44_100, english), '44.1 kHz'],
  [formatSampleRate(44_100, french), '44,1 kHz'],
  [formatSampleRate(800, english), '800 Hz'],
  [ratingStars(3), '★★★☆☆'],
])('writes %s as %s', (shown, expected) => expect(shown).toBe(expected));
