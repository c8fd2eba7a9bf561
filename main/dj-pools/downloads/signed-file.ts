import { randomUUID } from 'node:crypto';
import { createWriteStream } from 'node:fs';
import { rm } from 'node:fs/promises';
import { join } from 'node:path';
import { Readable } from 'node:stream';
import { pipeline } from 'node:stream/promises';
import { Refusal } from '../../../common/refusal';
import type { Arrival } from './arrival-watch';

/**
 * Fetches a file from an address that is good for a short time. The address says all: neither the page's cookies go with
 * it, nor does it lead elsewhere.
 */
export async function streamSignedUrlToFile(
  address: string,
  name: string,
  { folder, signal, onProgress }: Arrival,
): Promise<string> {
  const response = await fetch(address, { redirect: 'error', signal });
  const { status, body, headers } = response;
  if (!response.ok || !body) {
    await body?.cancel();
    throw status === 403 ? new Refusal('download-forbidden') : new Refusal('download-failed', { status, name });
  }
  const total = Number(headers.get('Content-Length')) || null;
  let received = 0;
  const counted = Readable.fromWeb(body as import('node:stream/web').ReadableStream).map((part: Uint8Array) => {
    received += part.byteLength;
    onProgress({ received, total });
    return part;
  });
  const path = join(folder, randomUUID());
  try {
    await pipeline(counted, createWriteStream(path), { signal });
    return path;
  } catch (error) {
    await rm(path, { force: true });
    throw signal.aborted ? signal.reason : error;
  }
}
