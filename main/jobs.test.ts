/*
 * Checks that `whileStopped` waits for a running job and turns new ones away meanwhile, and that
 * `throttled` drops the values between its reports.
 */
import { expect, test, vi } from 'vitest';
import { Jobs, throttled } from './jobs';

test('everything stands still while the library is reset', async () => {
  const jobs = new Jobs();
  const events: string[] = [];
  const scan = jobs.run(
    (signal) =>
      new Promise<void>((resolve) => {
        // Ends 10 ms after the abort, so 'reset' would come first if `whileStopped` aborted
        // without waiting.
        signal.addEventListener('abort', () =>
          setTimeout(() => {
            events.push('scan has ended');
            resolve();
          }, 10),
        );
      }),
  );
  await jobs.whileStopped(async () => {
    events.push('reset');
    await expect(jobs.run(async () => events.push('another scan'))).rejects.toThrow('This cannot be started now');
  });
  await scan;
  await jobs.run(async () => events.push('next scan'));
  expect(events).toEqual(['scan has ended', 'reset', 'next scan']);
});

test('a flood of progress becomes a few reports, and the last one arrives', () => {
  vi.useFakeTimers();
  const send = vi.fn();
  const report = throttled(send, 100);
  // 1 goes out at once; 2 to 50 replace one another until the timer sends 50.
  for (let percent = 1; percent <= 50; percent += 1) report(percent);
  vi.advanceTimersByTime(100);
  report(51);
  report.flush();
  // Finds nothing waiting, so 51 is not sent twice.
  report.flush();
  expect(send.mock.calls.flat()).toEqual([1, 50, 51]);
  vi.useRealTimers();
});
