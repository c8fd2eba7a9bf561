import { rmSync } from 'node:fs';
import puppeteer, { type Page } from 'puppeteer-core';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { Application, freePort, newHome } from './application';
import { MEMBER, PoolSite } from './pool-site/pool-site';

const slug = 'direct-music-service';
let pool: PoolSite;
let home: string;
let environment: Record<string, string>;
let sitePort: number;
let application: Application;

beforeAll(async () => {
  pool = await PoolSite.start();
  home = newHome();
  sitePort = await freePort();
  environment = { ...pool.environment, HARBENLOW_POOL_SITES: `${slug}=${pool.address()}` };
  // As the user does, the test types into the site's own window.
  environment.HARBENLOW_SITE_SWITCHES += ` --remote-debugging-port=${sitePort}`;
  application = await Application.start({ home, environment });
  await application.signUp();
  await application.ask('startup:setup-complete');
});
afterAll(async () => {
  await application.stop();
  await pool.stop();
  rmSync(home, { recursive: true, force: true, maxRetries: 5 });
});

async function openSite(): Promise<Page> {
  const connect = () => puppeteer.connect({ browserURL: `http://127.0.0.1:${sitePort}`, defaultViewport: null });
  const browser = await expect.poll(connect).toBeDefined().then(connect);
  await expect.poll(async () => (await browser.pages())[0]?.url()).toBe(pool.address());
  const [page] = await browser.pages();
  if (!page) throw new Error('The site has no window.');
  return page;
}

it('keeps the user signed in at a pool, who only signed in, closed its window and quit', async () => {
  await application.ask('dj:pools:add-subscription', { slug });
  const isOver = application.ask('dj:pools:open-login', { slug });
  const site = await openSite();
  await (await application.page()).waitForSelector('[data-testid="pool-view-chrome"]');
  await site.locator('a ::-p-text(Log in)').click();
  await site.locator('input[name="email"]').fill(MEMBER.email);
  await site.locator('input[name="password"]').fill(MEMBER.password);
  await site.locator('.card button').click();
  await site.waitForSelector('a ::-p-text(Log out)');
  await site.close();
  await isOver;
  const accounts = await application.ask('dj:pools:list-subscriptions');
  expect(accounts).toMatchObject([{ slug, lastLoginAt: expect.any(String) }]);

  await application.stop();
  application = await Application.start({ home, environment });
  await application.logged('Renderer signaled ready');
  const requests = [{ slug }];
  expect(await application.ask('dj:pools:verify-all-sessions', { requests })).toEqual([
    { slug, status: 'signed_in', flippedToSignedOut: false },
  ]);
  expect(pool.signIns).toHaveLength(1);
});
