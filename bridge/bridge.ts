import { Connection } from './connection';
import { type Callback, EventListeners } from './event-listeners';
import type { RendererBridge } from './renderer-bridge';

/** What the shell tells this script. It runs before the page's own scripts, in every frame of the window. */
declare const bridgeStart: {
  /** The page server's address of this start, with its secret. */
  server: string;
  pageOrigin: string;
  windowId: number;
};

// A frame inside our page, or a page from elsewhere, must learn neither the secret nor that the bridge exists.
if (self === top && location.origin === bridgeStart.pageOrigin) {
  globalThis.harbenlowPageServer = bridgeStart.server;
  Object.defineProperty(globalThis, 'RendererBridge', { value: openBridge() });
}

function openBridge(): RendererBridge {
  const listeners = new EventListeners();
  const connection = new Connection(bridgeStart.server, `bridge/${bridgeStart.windowId}`, (channel, payload) =>
    listeners.emit(channel, payload),
  );
  const invoke = (channel: string, ...args: unknown[]) => connection.request(channel, args);
  const ipc = {
    send: (channel: string, ...payload: unknown[]) => connection.tell(channel, payload),
    on: (channel: string, callback: Callback) => listeners.on(channel, callback),
    once: (channel: string, callback: Callback) => listeners.once(channel, callback),
    off: (channel: string, callback: Callback) => listeners.off(channel, callback),
    removeAllListeners: (channel: string) => listeners.removeAll(channel),
    invoke,
  };
  return {
    ipc: ipc as RendererBridge['ipc'],
    shell: { openExternal: (url) => invoke('shell:openExternal', url) as Promise<boolean> },
  };
}
