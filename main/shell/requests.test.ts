/*
 * Sends requests through the test shell to check what a handler's failure becomes, in the log and
 * in the answer, and how requests and tasks are held back until the sign-in. The sign-in flag and
 * the waiting tasks are shared by the whole requests module, so the second test needs a module in
 * which nobody has signed in yet.
 */
import { expect, test, vi } from 'vitest';
import { JsonList } from '../../platform/desktop-shell';
import { installTestShell } from '../../platform/testing';
import { logger } from '../logger';
import { handle, handleWithAuth, onAuthenticated, setAuthenticated, unsuccessful } from './requests';

test('a failure is logged once and reaches the window as the request has it', async () => {
  const shell = installTestShell();
  const log = vi.spyOn(logger, 'error').mockReturnValue();
  const error = new Error('disk I/O error');
  const fail = () => {
    throw error;
  };
  handle('track:getById', fail, { failure: (id) => `Error getting track ${id}:` });
  handle('track:delete', fail, { failure: 'Error deleting:', failedAnswer: false });
  handle('duplicates:scan-cancel', fail, { failure: '', toFailedAnswer: unsuccessful });
  // The handler itself returns normally here. The rejected second part is logged by the watch that
  // `withFailure` keeps on the parts, and the request rejects as well.
  handle('track:getAll', () => new JsonList([Buffer.from('[]'), Promise.reject(error)]));
  await expect(shell.invoke('track:getById', 7)).rejects.toThrow('disk I/O error');
  expect(await shell.invoke('track:delete', 7)).toBe(false);
  expect(await shell.invoke('duplicates:scan-cancel')).toEqual({ success: false, error: 'disk I/O error' });
  await expect(shell.invoke('track:getAll', {})).rejects.toThrow('disk I/O error');
  // The cancelled scan has no entry: its failure shows only in its answer.
  expect(log.mock.calls).toEqual([
    ['Error getting track 7:', error],
    ['Error deleting:', error],
    ['Error in TRACK_GETALL handler:', error],
  ]);
});

test('requests wait for the sign-in, which then stays', async () => {
  const shell = installTestShell();
  const done: string[] = [];
  handle('app:version', () => '1.0');
  handleWithAuth('system:arch', () => 'x64');
  onAuthenticated(() => done.push('first'));
  onAuthenticated(() => done.push('second'));

  expect(await shell.invoke('app:version')).toBe('1.0');
  await expect(shell.invoke('system:arch')).rejects.toThrow('Not authenticated');
  expect(done).toEqual([]);

  setAuthenticated(true);
  // The first call emptied the list of waiting tasks, so this one runs none of them again.
  setAuthenticated(true);
  onAuthenticated(() => done.push('at once'));
  expect(await shell.invoke('system:arch')).toBe('x64');
  expect(done).toEqual(['first', 'second', 'at once']);
});
