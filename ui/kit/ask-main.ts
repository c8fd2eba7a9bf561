import type { RequestAnswer, RequestArguments, RequestName } from '../../common/contract';
import { createNews } from './subscriptions';

const requestDone = createNews<[RequestName]>();

/** Asks the main process. In a plain browser, which has none, it fails. */
export async function askMain<Name extends RequestName>(
  channel: Name,
  ...args: RequestArguments<Name>
): Promise<RequestAnswer<Name>> {
  if (!globalThis.RendererBridge) throw new Error('This works only in the desktop application.');
  try {
    return await globalThis.RendererBridge.ipc.invoke(channel, ...args);
  } finally {
    requestDone.tell(channel);
  }
}

/** Hears of each request that the main process is done with, also when it failed: it may have done a part. */
export const onRequestDone = requestDone.follow;
