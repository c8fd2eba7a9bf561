/*
 * Checks the conversion with the clock at zero, so that the expected end is the bare lifetime: 30
 * × 24 × 60 × 60 = 2,592,000 seconds.
 */
import type { Protocol } from 'puppeteer-core';
import { expect, it } from 'vitest';
import { toLastingCookies } from './session-cookies';

it('gives an end date to cookies of the session alone, and keeps one host’s cookie to that host', () => {
  const cookie = { name: 'session', value: 'a', path: '/', secure: true, httpOnly: true, session: true };
  const cookies = [
    { ...cookie, domain: '.pool.test' },
    { ...cookie, domain: 'www.pool.test', path: '/app' },
    { ...cookie, domain: '.pool.test', session: false },
  ] as Protocol.Network.Cookie[];
  const lasting = toLastingCookies(cookies, new Date(0));
  expect(lasting).toMatchObject([
    { domain: '.pool.test', expires: 2_592_000 },
    { url: 'https://www.pool.test/app', expires: 2_592_000 },
  ]);
  expect(lasting[1]).not.toHaveProperty('domain');
});
