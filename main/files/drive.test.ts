/*
 * Checks how a `Drive` falls silent and comes back, with promises that stay open until the shared
 * `wakeUp` settles them. That variable is reset after each test, so no pending answer leaks into
 * the next.
 */
import { afterEach, expect, test } from 'vitest';
import { Drive } from './drive';

const patienceMs = 20;
let wakeUp = () => {};
/** Answers only after `wakeUp`. */
const hang = () =>
  new Promise<string>((resolve) => {
    const before = wakeUp;
    // Each new promise wraps the earlier `wakeUp`, so one call settles all of them, calls and
    // signs of life alike.
    wakeUp = () => {
      before();
      resolve('late');
    };
  });
afterEach(() => {
  wakeUp = () => {};
});

test('a drive that stops answering keeps nobody waiting, and is there again after a sign of life', async () => {
  const drive = new Drive('/mnt/nas', { patienceMs, giveSign: hang });
  let started = 0;
  const calls = Array.from({ length: 20 }, () =>
    drive.ask(() => {
      started += 1;
      return hang();
    }),
  );
  const outcomes = await Promise.allSettled([...calls, drive.unlessSilent(hang)]);
  expect(outcomes.every(({ status }) => status === 'rejected')).toBe(true);
  // Each of them holds one of four threads, which other drives need.
  expect(started).toBe(2);
  expect(drive.isSilent).toBe(true);
  await expect(drive.ask(async () => 'now')).rejects.toMatchObject({ reason: { key: 'drive-silent' } });

  wakeUp();
  await expect.poll(() => drive.isSilent).toBe(false);
  // More calls than turns: they finish only if the two abandoned calls gave their turns back.
  const answers = Array.from({ length: 20 }, (_item, index) => drive.ask(async () => index));
  expect(await Promise.all(answers)).toHaveLength(20);
});

test('long work on a drive that answers is waited for', async () => {
  const drive = new Drive('/mnt/nas', { patienceMs, giveSign: async () => undefined });
  // Read only when the timer fires, since `hang` replaces `wakeUp` after this line.
  setTimeout(() => wakeUp(), 10 * patienceMs);
  expect(await drive.ask(hang)).toBe('late');
});
