/*
 * Runs showNotice against a mocked notistack, where nothing closes by itself: the test calls
 * onExited in the library's place to free a slot.
 */
import { enqueueSnackbar, type OptionsObject } from 'notistack';
import { expect, test, vi } from 'vitest';
import { showNotice } from './notice';

vi.mock('notistack', () => ({ enqueueSnackbar: vi.fn(), closeSnackbar: vi.fn() }));

test('a fourth notice waits until one of the first three has gone', () => {
  // This array keeps growing with later calls, so shown() reads it anew.
  const { calls } = vi.mocked(enqueueSnackbar).mock;
  for (const message of ['one', 'two', 'three', 'four']) showNotice(message, 'info');
  const shown = () => calls.map(([message]) => message);
  expect(shown()).toEqual(['one', 'two', 'three']);
  const first = calls[0]?.[1] as OptionsObject;
  first.onExited?.({} as HTMLElement, 'one');
  expect(shown()).toEqual(['one', 'two', 'three', 'four']);
});
