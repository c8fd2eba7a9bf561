/*
 * Checks that timeLimit still fires after a garbage collection when its signal is reachable only
 * through AbortSignal.any.
 */
import { setFlagsFromString } from 'node:v8';
import { runInNewContext } from 'node:vm';
import { expect, it } from 'vitest';
import { timeLimit } from './time-limit';

it('ends work also when nothing but a joined signal holds on to it', async () => {
  setFlagsFromString('--expose-gc');
  // The flag is set while Node.js runs, so gc is taken from a context created after it.
  const collectGarbage = runInNewContext('gc') as () => void;
  const end = new Promise<Event>((resolve) => {
    const signal = AbortSignal.any([new AbortController().signal, timeLimit(100)]);
    signal.addEventListener('abort', resolve);
  });
  await new Promise((resolve) => setTimeout(resolve, 20));
  collectGarbage();
  expect((await end).target).toMatchObject({ reason: { name: 'TimeoutError' } });
});
