/*
 * Checks how the length of a played track and the duration of a set are written, the latter with
 * the real messages of each language.
 */
import { createIntl } from 'react-intl';
import { expect, test } from 'vitest';
import { type Locale, loadLocaleMessages } from '../../locales/locale';
import { formatPlayLength, formatSetDuration } from './durations';

test.each([
  [42, '42s'],
  [59.6, '1:00'],
  [245, '4:05'],
])('%d seconds of a track are %s', (seconds, length) => {
  expect(formatPlayLength(seconds)).toBe(length);
});

// Minutes are rounded before they are split: 179.6 becomes 180 and so 3h 0m, never 2h 60m.
test.each<[number, Locale, string]>([
  [59, 'en', '59m'],
  [60, 'en', '1h 0m'],
  [125, 'en', '2h 5m'],
  [179.6, 'en', '3h 0m'],
  [59, 'fr', '59 min'],
  [125, 'fr', '2 h 05'],
])('%d minutes of a set are in %s %s', async (minutes, locale, duration) => {
  const { formatMessage } = createIntl({ locale, messages: await loadLocaleMessages(locale) });
  expect(formatSetDuration(minutes * 60, (id, values) => formatMessage({ id }, values))).toBe(duration);
});
