/** What the log may hold of an address. Its query, its fragment and a name and password in it can be secrets. */
export function loggableAddress(address: string): string {
  if (!URL.canParse(address)) return address.split(/[?#]/, 1)[0] ?? '';
  const { protocol, host, pathname } = new URL(address);
  return `${protocol}//${host}${pathname}`;
}

/** A text, such as an error's message, in which addresses may stand. */
export function withLoggableAddresses(text: string): string {
  return text.replace(/\b[a-z][\w+.-]*:\/\/[^\s"'<>)]+/gi, loggableAddress);
}
