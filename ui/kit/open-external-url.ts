/** Opens a web address in the user's own browser. Anything that is no web address stays closed. */
export function openExternalUrl(address: string): void {
  if (!URL.canParse(address)) {
    console.error('Invalid URL:', address);
    return;
  }
  const { protocol } = new URL(address);
  if (protocol !== 'http:' && protocol !== 'https:') {
    console.error('Invalid URL protocol:', protocol);
    return;
  }
  if (globalThis.RendererBridge) void globalThis.RendererBridge.shell.openExternal(address);
  else window.open(address, '_blank', 'noopener,noreferrer');
}
