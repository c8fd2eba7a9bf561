import type { EventListener } from '../../bridge/renderer-bridge';
import type { EventName } from '../../common/contract';

/** Listens to an event of the main process and returns the way to stop. In a plain browser nothing ever comes. */
export function onMainEvent<Name extends EventName>(channel: Name, listener: EventListener<Name>): () => void {
  const ipc = globalThis.RendererBridge?.ipc;
  ipc?.on(channel, listener);
  return () => ipc?.off(channel, listener);
}
