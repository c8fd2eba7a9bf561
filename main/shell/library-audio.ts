import { type FileHandle, open } from 'node:fs/promises';
import { extname } from 'node:path';
import { Readable } from 'node:stream';
import { askDrive } from '../files/drive-calls';
import { logger } from '../logger';
import { viewAsWav } from './aiff-as-wav';
import { type ByteSource, parseRange } from './byte-range';

const AUDIO_TYPES: Record<string, string> = {
  '.mp3': 'audio/mpeg',
  '.mp4': 'audio/mp4',
  '.m4a': 'audio/mp4',
  '.m4v': 'video/mp4',
  '.mov': 'video/mp4',
  '.flac': 'audio/flac',
  '.wav': 'audio/wav',
  '.wma': 'audio/x-ms-wma',
  '.aac': 'audio/aac',
  '.ogg': 'audio/ogg',
  '.aiff': 'audio/aiff',
  '.aif': 'audio/aiff',
};

/** Plays a file of the library: `harbenlow://audio/` and its whole path as one encoded part. */
export function serveLibraryAudio(request: Request): Promise<Response> {
  return serveSong(decodeURIComponent(new URL(request.url).pathname.slice(1)), request);
}

export async function serveSong(path: string, request: Request): Promise<Response> {
  const type = AUDIO_TYPES[extname(path).toLowerCase()];
  if (!type) {
    logger.warn(`🔊 [PROTOCOL] Blocked non-audio file: ${path}`);
    return new Response('Forbidden', { status: 403 });
  }
  const file = await askDrive(path, () => open(path)).catch(() => undefined);
  if (!file) return new Response('Not Found', { status: 404 });
  const version = type.endsWith('/mp4') ? await versionOf(file) : undefined;
  const wanted = request.headers.get('If-Match');
  if (version && wanted && wanted !== version) {
    void file.close();
    return new Response('Precondition Failed', { status: 412 });
  }
  const wav = type === 'audio/aiff' ? await viewAsWav(file) : undefined;
  const answer = sendPart(request, wav ? 'audio/wav' : type, wav ?? (await viewAsItIs(file)), file);
  if (version) answer.headers.set('ETag', version);
  return answer;
}

/**
 * These files begin with a list of where each piece of sound lies. Once new tags have moved the sound, the player would
 * play noise by the list that it has; so it is told to begin with the new file.
 */
async function versionOf(file: FileHandle): Promise<string> {
  const { ino, size, mtimeMs } = await file.stat();
  return `"${ino}-${size}-${mtimeMs}"`;
}

async function viewAsItIs(file: FileHandle): Promise<ByteSource> {
  const { size } = await file.stat();
  return { size, read: (start, end) => file.createReadStream({ start, end, autoClose: false }) };
}

/** Without ranges the player could not jump: every cue point would play the beginning. */
function sendPart(request: Request, type: string, { size, read }: ByteSource, file: FileHandle): Response {
  const headers = new Headers({ 'Content-Type': type, 'Accept-Ranges': 'bytes' });
  const range = parseRange(request.headers.get('Range'), size);
  if (range === 'none' || size === 0 || request.method === 'HEAD') {
    void file.close();
    headers.set(
      range === 'none' ? 'Content-Range' : 'Content-Length',
      range === 'none' ? `bytes */${size}` : `${size}`,
    );
    return new Response(null, { status: range === 'none' ? 416 : 200, headers });
  }
  const { start, end } = range ?? { start: 0, end: size - 1 };
  headers.set('Content-Length', `${end - start + 1}`);
  if (range) headers.set('Content-Range', `bytes ${start}-${end}/${size}`);
  const body = Readable.from(read(start, end), { objectMode: false }).once('close', () => void file.close());
  return new Response(Readable.toWeb(body) as ReadableStream, { status: range ? 206 : 200, headers });
}
