export const isWebAddress = (address: string): boolean =>
  URL.canParse(address) && ['http:', 'https:'].includes(new URL(address).protocol);

/** Opens a web address in the user's own browser. Anything that is no web address stays closed. */
export function openExternalUrl(address: string): void {
  if (!isWebAddress(address)) {
    console.error('Invalid URL:', address);
    return;
  }
  if (globalThis.RendererBridge) void globalThis.RendererBridge.shell.openExternal(address);
  else window.open(address, '_blank', 'noopener,noreferrer');
}
