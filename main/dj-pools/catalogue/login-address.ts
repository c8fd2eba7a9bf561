const LOGIN_PAGES = new Set(['login', 'signin', 'sign-in', 'sign_in', 'log-in', 'log_in']);

/** Whether a page is where a site sends its visitors to sign in. The last part of its path tells. */
export function isLoginUrl(address: string): boolean {
  const base = address.includes('://') ? undefined : 'https://pool.invalid/';
  if (!URL.canParse(address, base)) return false;
  const lastPart = new URL(address, base).pathname.toLowerCase().split('/').filter(Boolean).at(-1);
  return lastPart !== undefined && LOGIN_PAGES.has(lastPart);
}
