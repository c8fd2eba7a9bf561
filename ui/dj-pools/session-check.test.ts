/*
 * Tests the check of sign-ins with the real store and a scripted main process. A test changes
 * `signedIn`, the state on the sites, while `before` holds what the last check found. A sign-in
 * has ended when the two differ, and the fake main process reports that once, at the next check.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import type { SessionProbeRequest } from '../../common/dj-pools';
import { account, answerFrom } from './testing';

vi.mock('./pool-cloud', () => ({ fetchSessionProbeConfigs: async () => new Map() }));
const { SessionCheck } = await import('./session-check');
const { useDjPoolStore } = await import('./store/dj-pool-store');

const initial = useDjPoolStore.getState();
const onExpired = vi.fn();
let signedIn: Record<string, boolean>;
let check: InstanceType<typeof SessionCheck>;
let main: ReturnType<typeof answerFrom>;

beforeEach(() => {
  // The second argument replaces the whole state instead of merging, so that no doubts, accounts
  // or epoch are left from the test before.
  useDjPoolStore.setState(initial, true);
  onExpired.mockReset();
  signedIn = { zipdj: true, djcity: true };
  const before: Record<string, boolean> = { ...signedIn };
  main = answerFrom({
    'dj:pools:list-subscriptions': () => [
      ...Object.keys(signedIn).map((slug) => account(slug, { lastLoginAt: before[slug] ? '2026-01-01' : null })),
      account('heavy-hits', { lastVerifiedAt: new Date(Date.now() - 60_000).toISOString() }),
    ],
    'dj:pools:verify-all-sessions': ({ requests }) =>
      requests.map(({ slug }: SessionProbeRequest) => {
        // Must be worked out before the next line overwrites `before`. With true before and false
        // now it is true; at the check after that both are false, and nothing is reported.
        const flippedToSignedOut = before[slug] === true && !signedIn[slug];
        before[slug] = signedIn[slug] ?? true;
        return { slug, status: before[slug] ? 'signed_in' : 'signed_out', flippedToSignedOut };
      }),
  });
  check = new SessionCheck(onExpired);
});

test('sign-ins that have ended are told once, and again after the next one', async () => {
  Object.assign(signedIn, { zipdj: false, djcity: false });
  await check.run();
  await check.run();
  expect(onExpired.mock.calls).toEqual([['zipdj'], ['djcity']]);
  expect(useDjPoolStore.getState().poolConnectivityEpoch).toBe(1);
  // A check has to see the pool signed in again, or the next sign-out would be no change.
  signedIn.zipdj = true;
  await check.run();
  signedIn.zipdj = false;
  await check.run();
  expect(onExpired.mock.calls.at(-1)).toEqual(['zipdj']);
  expect(onExpired).toHaveBeenCalledTimes(3);
});

test('what was looked at lately is looked at again only on request', async () => {
  const checked = () => main.askedFor('dj:pools:verify-all-sessions').at(-1) as { requests: SessionProbeRequest[] };
  await check.run();
  expect(checked().requests.map(({ slug }) => slug)).toEqual(['zipdj', 'djcity']);
  // `heavy-hits` was verified a minute ago: too lately for a plain run with its 50 minutes, but
  // longer ago than the 30 seconds that count on request.
  await check.ask();
  expect(checked().requests.map(({ slug }) => slug)).toContain('heavy-hits');
  // A doubted pool is checked by a plain run too, however fresh its last check is.
  useDjPoolStore.getState().requestSessionVerify('heavy-hits');
  await check.run();
  expect(checked().requests.map(({ slug }) => slug)).toContain('heavy-hits');
});
