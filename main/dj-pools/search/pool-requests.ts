/*
 * Decides which addresses may be asked for a pool, and fetches JSON by running a script in the
 * pool's page. fetchJsonInView takes its address as given, so checking it with
 * assertApiHostAllowed is a separate step for the caller, to be done first. The script hands back
 * one JSON string, which is unpacked into a PageAnswer. Failed requests come back as answers too;
 * exceptions are kept for a caller who stops and for a site that is shown.
 */
import type { PoolRecipe } from '../../../common/dj-pool-recipes';
import type { SiteView } from '../../../platform/shell-sites';
import { timeLimit } from '../../time-limit';
import type { PoolDownloadAuth } from '../catalogue/built-in-pools';
import { isWithinDomain, registrableDomain } from '../catalogue/host-names';
import { isLoginUrl } from '../catalogue/login-address';

export interface PageRequest {
  method?: string;
  body?: string;
  contentType?: string;
  /** Where the page keeps the token that goes with the request. */
  auth?: PoolDownloadAuth;
}

export interface PageAnswer {
  /** It succeeded and is JSON. */
  ok: boolean;
  /** 0 when there was no answer. */
  status: number;
  /**
   * Null both for a body that is not JSON and for the JSON value null; `ok` tells the two apart.
   */
  json: unknown;
  /** The site wants its visitor to sign in first. */
  loginRedirect: boolean;
  /**
   * Blank space counts as empty. Such a body is not JSON, so `ok` is false, and this tells it from
   * a page of HTML.
   */
  isEmpty: boolean;
}

/**
 * One object shared by all failed requests, so callers must not change it.
 */
const NO_ANSWER: PageAnswer = { ok: false, status: 0, json: null, loginRedirect: false, isEmpty: true };

/** Others wait for the pool's view meanwhile. */
const ANSWER_LIMIT_MS = 45_000;

/** Refuses every address that is not the pool's. What is asked there carries the user's session. */
export function assertApiHostAllowed(
  address: string,
  { allowedNavigationHosts, homepageUrl }: Pick<PoolRecipe, 'allowedNavigationHosts' | 'homepageUrl'>,
): void {
  if (!URL.canParse(address)) throw new Error('api host not allowed: unparseable url');
  const { protocol, hostname } = new URL(address);
  if (protocol !== 'https:') throw new Error('api host not allowed: scheme must be https');
  // URL has already put the host in lower case; "files.POOL.co.uk." becomes "files.pool.co.uk"
  // here.
  const host = hostname.replace(/\.$/, '');
  // A listed host must match whole; its subdomains are not let in by this line.
  if (allowedNavigationHosts.some((allowed) => allowed.toLowerCase() === host)) return;
  const domain = URL.canParse(homepageUrl) ? registrableDomain(new URL(homepageUrl).hostname) : '';
  if (!isWithinDomain(host, domain)) throw new Error(`api host not allowed: ${host}`);
}

/** The value at names joined by dots. */
export function readJsonPath(value: unknown, path: string): unknown {
  // A step into something that is not an object gives undefined instead of throwing. Arrays are
  // objects, so "items.0.id" works as well.
  return path
    .split('.')
    .reduce<unknown>(
      (inner, name) =>
        inner !== null && typeof inner === 'object' ? (inner as Record<string, unknown>)[name] : undefined,
      value,
    );
}

/** Asks the site from within its page, so that the visitor's cookies go along. */
export async function fetchJsonInView(
  view: SiteView,
  address: string,
  request: PageRequest = {},
  signal?: AbortSignal,
): Promise<PageAnswer> {
  const limit = timeLimit(ANSWER_LIMIT_MS);
  const stop = signal ? AbortSignal.any([signal, limit]) : limit;
  const answer = await view.runScript(buildFetchScript(address, request), stop).catch((error) => {
    // Both signals end the script in the same way. Only the caller's is thrown on; when the time
    // limit ends it, the result is NO_ANSWER.
    signal?.throwIfAborted();
    if (error.name === 'SiteShownError') throw error;
    return undefined;
  });
  if (typeof answer !== 'string') return NO_ANSWER;
  const { isSuccess, status, body, url } = JSON.parse(answer);
  const json = parse(body);
  // The url is the one after redirects, so a login page served with status 200 is recognised too.
  return {
    ok: isSuccess && json !== undefined,
    status,
    json: json ?? null,
    loginRedirect: isLoginUrl(url) || status === 401 || status === 403,
    isEmpty: body.trim() === '',
  };
}

/**
 * Undefined marks a failure because JSON has no such value, whereas null may be a real answer.
 */
function parse(body: string): unknown {
  try {
    return JSON.parse(body);
  } catch {
    return undefined;
  }
}

/**
 * Values enter the script through JSON.stringify, so quotes in an address or body cannot end a
 * literal early. Reading the token has a try of its own: if storage cannot be read or parsed, the
 * request still goes out, without that header.
 */
function buildFetchScript(address: string, { method = 'GET', body, contentType, auth }: PageRequest): string {
  const options = { method, body, headers: contentType ? { 'Content-Type': contentType } : {} };
  return `(async () => {
  const options = { ...${JSON.stringify(options)}, credentials: 'include' };
  const auth = ${JSON.stringify(auth ?? null)};
  try {
    const stored = auth && localStorage.getItem(auth.localStorageKey);
    const token = stored && auth.jsonPath
      ? auth.jsonPath.split('.').reduce((inner, name) => inner?.[name], JSON.parse(stored))
      : stored;
    if (token && typeof token === 'string') options.headers[auth.header] = [auth.scheme, token].filter(Boolean).join(' ');
  } catch {}
  try {
    const response = await fetch(${JSON.stringify(address)}, options);
    const { ok: isSuccess, status, url } = response;
    return JSON.stringify({ isSuccess, status, url, body: await response.text() });
  } catch {
    return JSON.stringify({ isSuccess: false, status: 0, url: '', body: '' });
  }
})()`;
}
