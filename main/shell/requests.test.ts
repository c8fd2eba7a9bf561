import { expect, test } from 'vitest';
import { installTestShell } from '../../platform/testing';
import { handle, handleWithAuth, onAuthenticated, setAuthenticated } from './requests';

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
  setAuthenticated(true);
  onAuthenticated(() => done.push('at once'));
  expect(await shell.invoke('system:arch')).toBe('x64');
  expect(done).toEqual(['first', 'second', 'at once']);
});
