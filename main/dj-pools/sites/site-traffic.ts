import type { SiteRequest } from '../../../platform/shell-sites';
import { inBackground } from '../../in-background';
import { loggableAddress } from '../../loggable-address';
import { logger } from '../../logger';
import { openExternal } from '../../shell/open-external';
import { isLoginUrl } from '../catalogue/login-address';
import type { PoolSession } from './pool-session';

/** Parts of pages, which would drown the rest. The site's icon is among the others. */
const UNLOGGED = new Set(['other', 'image', 'stylesheet', 'script', 'font', 'media', 'cspviolationreport']);

/** Logs what a pool's pages ask their site, and draws from it whether the site still knows its user. */
export function followTraffic(session: PoolSession): void {
  const { site, signIn, pool } = session;
  const starts = new WeakMap<SiteRequest, number>();
  const isLogged = ({ kind, url }: SiteRequest) => !UNLOGGED.has(kind) && session.isOwnAddress(url);
  const logEnd = (request: SiteRequest, outcome: string) => {
    if (!isLogged(request)) return;
    const elapsed = Math.round(performance.now() - (starts.get(request) ?? performance.now()));
    logger.info(
      `[dj-pools][http] ${pool.slug} ${outcome} ${request.kind} ${elapsed}ms ${loggableAddress(request.url)}`,
    );
  };

  site.on('request', (request) => {
    const { view, isPage, kind, method, url } = request;
    if (isLogged(request)) {
      starts.set(request, performance.now());
      logger.info(`[dj-pools][http] ${pool.slug} → ${method} ${kind} ${loggableAddress(url)}`);
    }
    if (isPage && view === session.view && isLoginUrl(url))
      signIn.flagSignedOut(`navigated to login URL ${loggableAddress(url)}`);
  });
  site.on('answer', (request, { status }) => {
    logEnd(request, `← ${status}`);
    if (request.isPage && [401, 403].includes(status))
      signIn.flagSignedOut(`main-frame ${status} on ${loggableAddress(request.url)}`);
  });
  site.on('failure', (request, reason) => logEnd(request, `✗ ${reason}`));
  site.on('refuse', ({ url, by, isShown }) => {
    const address = loggableAddress(url);
    // Links to elsewhere are the user's to follow, in their own browser.
    if (by === 'link' && isShown) {
      logger.warn(
        `[dj-pools] PoolSessionManager: forwarding off-domain navigation to OS shell pool=${pool.slug} -> ${address}`,
      );
      inBackground('opening a link of a pool', () => openExternal(url));
    } else {
      logger.warn(`[dj-pools] PoolSessionManager: blocked off-domain ${by} pool=${pool.slug} -> ${address}`);
    }
  });
}
