import { expect, vi } from 'vitest';
import { ChromiumSites } from '../../platform/chromium/site/sites';
import { installTestShell, TestWindow } from '../../platform/testing';
import { removeFolder } from '../../tests/folders';
import { MEMBER, PoolSite } from '../../tests/pool-site/pool-site';
import { openVirtualDisplay } from '../../tools/virtual-display.mjs';
import { AppDataSource } from '../database/data-source';
import { openTestDatabase } from '../database/testing';
import { registerMainWindow } from '../shell/main-window';
import { DjPoolSubscriptionRepository } from './accounts/subscription-repository';
import { CustomDjPoolRepository } from './catalogue/custom-pool-repository';
import { PoolCatalogService } from './catalogue/pool-catalogue';
import { PoolCredentialStore } from './credentials/credential-store';
import { SystemKey } from './credentials/system-key';
import { PoolSessionManager } from './sites/pool-session-manager';

export type TestSite = Awaited<ReturnType<typeof openTestSite>>;

/** The tests' record pools, a real browser for them, a library, and the way in that the user has saved for `slug`. */
export async function openTestSite(slug: string) {
  if (process.platform === 'linux') vi.stubEnv('DISPLAY', await openVirtualDisplay());
  const server = await PoolSite.start();
  const shell = installTestShell();
  const sites = new ChromiumSites({
    userAgent: () => 'Mozilla/5.0 Chrome/156.0.0.0',
    switches: server.browserSwitches,
  });
  Object.assign(shell, { sites });
  const db = openTestDatabase();
  const key = Buffer.alloc(32, 7);
  const credentials = new PoolCredentialStore(AppDataSource, new SystemKey({ read: async () => key, write: vi.fn() }));
  const subscriptions = new DjPoolSubscriptionRepository();
  subscriptions.add(slug);
  return {
    server,
    shell,
    credentials,
    subscriptions,
    async close() {
      await server.stop();
      db.close();
      await removeFolder(shell.process.userDataFolder);
    },
  };
}

export type TestPool = Awaited<ReturnType<typeof openTestPool>>;

/** One of them, as a pool that the user has added. They are signed in. */
export async function openTestPool() {
  const slug = 'spinvault';
  const { server, shell, credentials, subscriptions, close } = await openTestSite(slug);
  const window = new TestWindow({ x: 100, y: 50, width: 1300, height: 800 });
  window.scriptAnswers.push({ width: 380, height: 1000 });
  registerMainWindow(window);
  const catalog = new PoolCatalogService(new CustomDjPoolRepository());
  catalog.addCustomPool({ slug, displayName: 'Spin Vault', homepageUrl: server.address() });
  subscriptions.setLastLoginAt(slug, new Date());
  await credentials.saveCredentials(slug, MEMBER.email, MEMBER.password, `${server.address()}login`);
  const sessions = new PoolSessionManager({ catalog, subscriptions, credentials });
  const session = sessions.getSession(slug);
  await session.ensureViewLoaded();
  const closings = () => {
    const events = window.payloads('dj:pools:pool-view-bounds-changed') as { panelBounds: unknown }[];
    return events.filter(({ panelBounds }) => panelBounds === null).length;
  };
  return {
    server,
    shell,
    sessions,
    session,
    window,
    /** Closes the site's window, and waits until the site was looked at after that. */
    async hideWindow() {
      const before = closings();
      await sessions.hideWindow(slug);
      await vi.waitFor(() => expect(closings()).toBe(before + 2), { timeout: 20_000 });
    },
    async close() {
      await sessions.destroy();
      await close();
    },
  };
}
