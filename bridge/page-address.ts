declare global {
  /** Where the page server answers this page: its origin and the secret of this start. Set before the page's scripts. */
  var harbenlowPageServer: string | undefined;
}

/** Turns a `harbenlow://` address, which no browser loads, into the page server's address of the same thing. */
export function pageAddress(url: string): string {
  return url.replace(/^harbenlow:\//, globalThis.harbenlowPageServer ?? '');
}
