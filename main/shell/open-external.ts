import { desktopShell } from '../../platform/desktop-shell';
import { loggableAddress } from '../loggable-address';
import { logger } from '../logger';

/** Opens a web link in the user's browser. False when the text is no web link, or when the system refuses it. */
export async function openExternal(url: string): Promise<boolean> {
  const address = loggableAddress(url);
  if (!URL.canParse(url)) {
    logger.warn(`🔗 [SHELL] Blocked malformed URL: ${address}`);
    return false;
  }
  const { protocol, href } = new URL(url);
  if (protocol !== 'http:' && protocol !== 'https:') {
    logger.warn(`🔗 [SHELL] Blocked non-http(s) URL (${protocol}): ${address}`);
    return false;
  }
  logger.info(`🔗 [SHELL] Opening external URL: ${address}`);
  try {
    await desktopShell().desktop.openExternal(href);
    return true;
  } catch (error) {
    logger.warn(`🔗 [SHELL] Failed to open ${address}: ${error instanceof Error ? error.message : 'unknown error'}`);
    return false;
  }
}
