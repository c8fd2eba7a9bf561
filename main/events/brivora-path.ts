const ALLOWED_ROOTS = ['events', 'music', 'timelines'];

/**
 * The address of a path of the events service. The window may read three areas of it, and whoever names a path cannot
 * get out of them.
 */
export function brivoraAddress(baseUrl: string, path: string): URL {
  if (typeof path !== 'string' || !path.startsWith('/') || path.startsWith('//')) {
    throw new Error('Brivora path must be a relative path starting with "/"');
  }
  checkSteps(decode(path));

  // What the text says and what is asked for differ: an address loses its tabs and line breaks, and then its dots.
  const base = new URL(baseUrl);
  const address = new URL(baseUrl + path);
  const basePath = base.pathname.replace(/\/$/, '');
  const isBelowBase = address.origin === base.origin && address.pathname.startsWith(`${basePath}/`);
  checkSteps(isBelowBase ? decode(address.pathname.slice(basePath.length)) : '/');
  return address;
}

function checkSteps(path: string): void {
  if (path.split(/[/\\]/).includes('..')) throw new Error('Brivora path must not contain ".." segments');
  const root = (path.split('/')[1] ?? '').split('?')[0] ?? '';
  if (!ALLOWED_ROOTS.includes(root)) throw new Error(`Brivora path root "/${root}" is not in the IPC allowlist`);
}

function decode(path: string): string {
  try {
    return decodeURIComponent(path);
  } catch {
    throw new Error('Brivora path is not a valid URL component');
  }
}
