/*
 * Runs `isReminderDue` through a table of sizes and stored states, with a fixed time in place of
 * the clock.
 */
import { expect, test } from 'vitest';
import { isReminderDue } from './reminder';

/**
 * A notice shown exactly seven days earlier gives 7 and is due; one shown a second later gives
 * 6.99, rounded down to 6, and is not.
 */
const NOW = Date.parse('2025-03-14T09:00:00Z');
/**
 * Well above the least size of 50 MiB, so that the state alone decides.
 */
const size = { sizeBytes: 900 * 1024 ** 2, fileCount: 70 };

test.each([
  ['without a size', undefined, { lastNotificationDate: null, dismissedThisWeek: false }, false],
  [
    'for a short clip',
    { sizeBytes: 1536, fileCount: 1 },
    { lastNotificationDate: null, dismissedThisWeek: false },
    false,
  ],
  ['without files', { sizeBytes: 0, fileCount: 0 }, { lastNotificationDate: null, dismissedThisWeek: false }, false],
  ['the first time', size, { lastNotificationDate: null, dismissedThisWeek: false }, true],
  ['after six days', size, { lastNotificationDate: '2025-03-07T09:00:01Z', dismissedThisWeek: false }, false],
  ['after a week', size, { lastNotificationDate: '2025-03-07T09:00:00Z', dismissedThisWeek: false }, true],
  ['once put off', size, { lastNotificationDate: '2025-03-01T09:00:00Z', dismissedThisWeek: true }, false],
])('the reminder is due %s: %#', (_when, deleted, state, expected) =>
  expect(isReminderDue(deleted, state, NOW)).toBe(expected),
);
