/*
 * Runs the card's reducer over short lists of events and checks the resulting card, without the
 * store or the main process.
 */
import { expect, test } from 'vitest';
import { INITIAL_UPDATE_CARD, reduceUpdateCard, type UpdateCardEvent } from './update-card';

/**
 * Folds the events from left to right, starting from the initial card. The index and the array
 * that `reduce` also passes are ignored by the reducer.
 */
const after = (...events: UpdateCardEvent[]) => events.reduce(reduceUpdateCard, INITIAL_UPDATE_CARD);
const release = { version: '2.0.0' };
const failure = { error: 'No route' };
const progress = { percent: 10, transferred: 1, total: 10 };

test('a download that was started elsewhere does not show the card, but the card knows of it', () => {
  const card = after({ type: 'progress', progress });
  expect(card.isVisible).toBe(false);
  expect(reduceUpdateCard(card, { type: 'available', release })).toMatchObject({
    isVisible: true,
    isDownloading: true,
  });
});

test('a failed download can be tried again', () => {
  const card = after({ type: 'available', release }, { type: 'download' }, { type: 'failed', failure });
  expect(card).toMatchObject({ isVisible: true, isDownloading: false, failure, release });
  expect(reduceUpdateCard(card, { type: 'download' })).toMatchObject({ isDownloading: true, failure: null });
});

test('a downloaded update outlives the time of an "up to date"', () => {
  // 'hide' stands for the timer that ends an "up to date". It resets only visibility and status,
  // so the download that finished in between is kept.
  const card = after({ type: 'up-to-date' }, { type: 'downloaded', release }, { type: 'hide' });
  expect(card).toMatchObject({ isVisible: false, status: 'idle', isDownloaded: true, release });
});
