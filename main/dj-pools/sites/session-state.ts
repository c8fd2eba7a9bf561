import type { SessionProbeConfig, SessionProbeResult } from '../../../common/dj-pools';
import { isLoginUrl } from '../catalogue/login-address';
import type { PageSigns } from './page-signs';

interface SeenPage {
  url: string;
  status: number | undefined;
  /** Undefined when the page showed nothing. */
  signs: PageSigns | undefined;
}

/** What a page says of the session. One that is no answer of the site says nothing. */
export function classifySession(
  { url, status = 200, signs }: SeenPage,
  { loggedOutUrlPattern }: SessionProbeConfig = {},
): SessionProbeResult['status'] {
  if (signs?.isChallenged) return 'unknown';
  if (status === 401 || (status === 403 && signs?.hasLoginForm)) return 'signed_out';
  if (status >= 400 || !signs) return 'unknown';
  if (signs.hasMarker) return 'signed_in';
  const hasLeft = loggedOutUrlPattern ? url.includes(loggedOutUrlPattern) : isLoginUrl(url);
  return hasLeft || signs.hasLoginForm || signs.looksSignedOut ? 'signed_out' : 'signed_in';
}
