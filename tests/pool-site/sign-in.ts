import puppeteer, { type Page } from 'puppeteer-core';
import { expect, vi } from 'vitest';
import { Application, freePort } from '../application';
import { MEMBER, type PoolSite } from './pool-site';

const PATIENCE = { timeout: 60_000, interval: 100 };

/** The window of the tests' record pool, where a test types and clicks as the user does. */
export class PoolWindow {
  /** For the application that opens it. */
  readonly environment: Record<string, string>;

  private constructor(
    private readonly slug: string,
    private readonly pool: PoolSite,
    private readonly port: number,
  ) {
    const { HARBENLOW_SITE_SWITCHES, ...others } = pool.environment;
    this.environment = {
      ...others,
      HARBENLOW_SITE_SWITCHES: `${HARBENLOW_SITE_SWITCHES} --remote-debugging-port=${port}`,
      HARBENLOW_POOL_SITES: `${slug}=${pool.address()}`,
    };
  }

  /** The site stands in for the pool with this slug. */
  static async of(pool: PoolSite, slug: string): Promise<PoolWindow> {
    return new PoolWindow(slug, pool, await freePort());
  }

  /** Starts the application for a new user of that library, who then signs in at the pool. */
  async openLibrary(home: string): Promise<{ application: Application; page: Page }> {
    const application = await Application.start({ home, environment: this.environment });
    const page = await application.signUp();
    await application.prepared();
    await this.signIn(application);
    return { application, page };
  }

  /** The user adds the pool, signs in at its site and closes the window. */
  async signIn(application: Application): Promise<void> {
    const { slug } = this;
    const page = await application.page();
    await page.waitForSelector('header');
    await application.ask('dj:pools:add-subscription', { slug });
    const isOver = application.ask('dj:pools:open-login', { slug });
    const site = await this.open();
    await page.waitForSelector('[data-testid="pool-view-chrome"]');
    await site.locator('a ::-p-text(Log in)').click();
    await site.locator('input[name="email"]').fill(MEMBER.email);
    await site.locator('input[name="password"]').fill(MEMBER.password);
    await site.locator('.card button').click();
    await site.waitForSelector('a ::-p-text(Log out)');
    await site.close();
    await isOver;
  }

  /** The site as the application shows it beside its own window, once it is there. */
  async open(): Promise<Page> {
    const page = await this.page();
    await vi.waitFor(() => expect(page.url()).toBe(this.pool.address()), PATIENCE);
    return page;
  }

  /** What the site's window shows. Out of sight, the site has another browser on the same port, which ends before. */
  page(): Promise<Page> {
    const address = { browserURL: `http://127.0.0.1:${this.port}`, defaultViewport: null };
    return vi.waitFor(async () => {
      const browser = await puppeteer.connect(address);
      const [page] = await browser.pages();
      const isInSight = !(await browser.userAgent()).includes('Headless');
      if (page && isInSight) return page;
      await browser.disconnect();
      throw new Error('The site has no window.');
    }, PATIENCE);
  }
}
