/*
 * Asks the main process for the log files and turns their base64 data into File objects; outside
 * the application the list is empty.
 */
import { fromBase64 } from '../../common/base64';
import { askMain } from '../kit/ask-main';

/** The application's log, packed as the main process packs it. */
export async function collectLogFiles(): Promise<File[]> {
  if (!globalThis.RendererBridge) return [];
  const packed = await askMain('support:getLogFiles');
  // `flatMap` lets one unreadable file drop out as an empty list while the others are kept.
  return packed.flatMap(({ filename, data }) => {
    try {
      return new File([fromBase64(data)], filename, { type: 'application/octet-stream' });
    } catch {
      console.warn(`[Support] Skipping log file with malformed base64 data: ${filename}`);
      return [];
    }
  });
}
