import { logger } from '../../logger';
import { isPackaged, releaseFolder } from '../../release';
import { Installation } from './installation';
import { MockUpdateClient } from './mock-client';
import { ReleaseClient } from './release-client';
import { ReleaseFeed } from './release-feed';
import { Updater } from './updater';

const MOCK_CHECK_INTERVAL_MS = 120_000;

export const installation = new Installation(releaseFolder);

/** Updates need a feed and the maker's public key from the build. A development run plays them instead. */
export function configureAutoUpdater(): Updater | undefined {
  if (process.env.DEV_RENDERER_URL) {
    logger.info('🔧 [UPDATER] Using mock auto-updater for development testing');
    const isLively = process.env.ENABLE_DEV_UPDATER === 'true';
    if (isLively) logger.info('🧪 [UPDATER] Dev env with ENABLE_DEV_UPDATER=true: starting mock periodic checks');
    else logger.info('[UPDATER] Dev env without ENABLE_DEV_UPDATER: mock periodic checks are disabled');
    return new Updater(new MockUpdateClient(), isLively ? MOCK_CHECK_INTERVAL_MS : undefined);
  }
  const { VITE_UPDATE_FEED_URL: url, VITE_UPDATE_PUBLIC_KEY: publicKey } = import.meta.env;
  if (!isPackaged || !url || !publicKey) {
    logger.info('🔄 [UPDATER] No update feed is configured');
    return undefined;
  }
  logger.info('Auto-updater configured with 24-hour check interval (waiting for renderer ready)');
  return new Updater(new ReleaseClient(new ReleaseFeed(url, publicKey), installation));
}

/** A development run plays an update at its start only when it is asked to. */
export function checksOnStartup(): boolean {
  const { DEV_RENDERER_URL, ENABLE_DEV_UPDATER, MOCK_UPDATE_AVAILABLE } = process.env;
  return !DEV_RENDERER_URL || (ENABLE_DEV_UPDATER === 'true' && MOCK_UPDATE_AVAILABLE === 'true');
}
