import type { DeepLinkPayload } from '../../common/shell';
import { inBackground } from '../in-background';
import { loggableAddress } from '../loggable-address';
import { logger } from '../logger';
import { bringMainWindowForward, sendToMainWindow } from './main-window';

const PREFIX = 'harbenlow://';

/** The latest link that came while no screen could follow it. */
let pendingLink: string | undefined;
let canFollow = false;

/** Brings the window forward and lets it open what a `harbenlow://` link names: now, or as soon as it can. */
export function handleDeepLink(url: string): void {
  const payload = parseDeepLink(url);
  if (!payload) return;
  logger.info(`🔗 [DEEP LINK] Parsed - path: ${payload.path}, params:`, Object.keys(payload.params));
  if (canFollow) {
    sendToMainWindow('deep-link:received', payload);
  } else {
    logger.info('🔗 [DEEP LINK] Window not ready, queuing deep link');
    pendingLink = url;
  }
  inBackground('bringing the window forward', bringMainWindowForward);
}

/** The window's screens are there with a signed-in user, or are gone again. A waiting link follows at once. */
export function setCanFollowLinks(flag: boolean): void {
  canFollow = flag;
  if (!flag || !pendingLink) return;
  const link = pendingLink;
  pendingLink = undefined;
  logger.info('🔗 [DEEP LINK] Processing pending deep link');
  handleDeepLink(link);
}

export function findDeepLink(commandLine: string[]): string | undefined {
  return commandLine.find((argument) => argument.startsWith(PREFIX));
}

function parseDeepLink(text: string): DeepLinkPayload | undefined {
  if (!text.startsWith(PREFIX)) {
    logger.warn('🔗 [DEEP LINK] Invalid protocol:', loggableAddress(text));
    return undefined;
  }
  if (!URL.canParse(text)) {
    logger.error('🔗 [DEEP LINK] Failed to parse URL:', loggableAddress(text));
    return undefined;
  }
  const { host, pathname, searchParams } = new URL(text);
  if (!host || !pathname) {
    logger.warn('🔗 [DEEP LINK] Incomplete URL:', loggableAddress(text));
    return undefined;
  }
  return { path: `${host}${pathname}`, params: Object.fromEntries(searchParams) };
}
