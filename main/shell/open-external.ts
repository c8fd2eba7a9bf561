import { desktopShell } from '../../platform/desktop-shell';
import { logger } from '../logger';

/** Opens a web link in the user's browser. False when the text is no web link, or when the system refuses it. */
export async function openExternal(address: string): Promise<boolean> {
  if (!URL.canParse(address)) {
    logger.warn(`🔗 [SHELL] Blocked malformed URL: ${address}`);
    return false;
  }
  const url = new URL(address);
  if (url.protocol !== 'http:' && url.protocol !== 'https:') {
    logger.warn(`🔗 [SHELL] Blocked non-http(s) URL (${url.protocol}): ${address}`);
    return false;
  }
  logger.info(`🔗 [SHELL] Opening external URL: ${withoutQuery(url)}`);
  try {
    await desktopShell().desktop.openExternal(url.href);
    return true;
  } catch (error) {
    const reason = error instanceof Error ? error.message : 'unknown error';
    logger.warn(`🔗 [SHELL] Failed to open ${withoutQuery(url)}: ${reason}`);
    return false;
  }
}

/** What the log may hold of an address: its query can carry a token. */
export function withoutQuery({ origin, pathname }: URL): string {
  return `${origin}${pathname}`;
}
