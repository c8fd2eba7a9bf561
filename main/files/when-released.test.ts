/*
 * Work is mocked to fail once: a retry shows in its later result, no retry in its first error. The
 * pause is a real one of 200 ms.
 */
import { expect, it, vi } from 'vitest';
import { whenReleased } from './when-released';

it('waits on Windows until a scanner has read a file, and for nothing else', async () => {
  const held = Object.assign(new Error('Held'), { code: 'EPERM' });
  const move = vi.fn().mockRejectedValueOnce(held).mockResolvedValue('moved');
  expect(await whenReleased(move, 'win32')).toBe('moved');
  await expect(whenReleased(vi.fn().mockRejectedValueOnce(held), 'darwin')).rejects.toBe(held);
  await expect(whenReleased(vi.fn().mockRejectedValueOnce(new Error('Gone')), 'win32')).rejects.toThrow('Gone');
});
