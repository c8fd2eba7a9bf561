import type { RequestAnswer, RequestArguments, RequestName } from '../../common/contract';

/** Asks the main process. In a plain browser, which has none, it fails. */
export async function askMain<Name extends RequestName>(
  channel: Name,
  ...args: RequestArguments<Name>
): Promise<RequestAnswer<Name>> {
  if (!globalThis.RendererBridge) throw new Error('This works only in the desktop application.');
  return globalThis.RendererBridge.ipc.invoke(channel, ...args);
}
