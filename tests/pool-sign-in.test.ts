/*
 * Signs in at a pool through its window, restarts the application with the same home folder and
 * asks whether the session still holds. The pool site runs through both starts, so it still knows
 * the session and can count the sign-ins.
 */
import { afterAll, beforeAll, expect, it } from 'vitest';
import { Application, newHome } from './application';
import { removeFolder } from './folders';
import { PoolSite } from './pool-site/pool-site';
import { PoolWindow } from './pool-site/sign-in';

const slug = 'direct-music-service';
let pool: PoolSite;
let home: string;
let window: PoolWindow;
let application: Application;

beforeAll(async () => {
  pool = await PoolSite.start();
  home = newHome();
  window = await PoolWindow.of(pool, slug);
  application = await Application.start({ home, environment: window.environment });
  await application.signUp();
});
afterAll(async () => {
  await application.stop();
  await pool.stop();
  await removeFolder(home);
});

it('keeps the user signed in at a pool, who only signed in, closed its window and quit', async () => {
  await window.signIn(application);
  const accounts = await application.ask('dj:pools:list-subscriptions');
  expect(accounts).toMatchObject([{ slug, lastLoginAt: expect.any(String) }]);

  await application.stop();
  // The same home and environment: what was kept of the session has to come from the disk.
  application = await Application.start({ home, environment: window.environment });
  await application.logged('Renderer signaled ready');
  const requests = [{ slug }];
  expect(await application.ask('dj:pools:verify-all-sessions', { requests })).toEqual([
    { slug, status: 'signed_in', flippedToSignedOut: false },
  ]);
  // A second entry would mean that the application had signed in again instead of keeping the
  // session.
  expect(pool.signIns).toHaveLength(1);
});
