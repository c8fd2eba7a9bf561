import { askMain } from '../kit/ask-main';

/** The application's log, packed as the main process packs it. */
export async function collectLogFiles(): Promise<File[]> {
  if (!globalThis.RendererBridge) return [];
  const packed = await askMain('support:getLogFiles');
  return packed.flatMap(({ filename, data }) => {
    try {
      return new File([decode(data)], filename, { type: 'application/octet-stream' });
    } catch {
      console.warn(`[Support] Skipping log file with malformed base64 data: ${filename}`);
      return [];
    }
  });
}

function decode(data: string): Uint8Array<ArrayBuffer> {
  const characters = atob(data);
  const bytes = new Uint8Array(characters.length);
  for (let place = 0; place < bytes.length; place++) bytes[place] = characters.charCodeAt(place);
  return bytes;
}
