import { type FileHandle, open } from 'node:fs/promises';
import { extname } from 'node:path';
import { Readable } from 'node:stream';
import { askDrive } from '../../files/drive-calls';
import { logger } from '../../logger';
import { viewAsWav } from './aiff-as-wav';
import { type ByteSource, parseRange } from './byte-range';
import { findMp4Sound, findSoundBehindTag, viewAsFirstSeen } from './moved-sound';
import { viewAsMp4 } from './mp3-as-mp4';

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

interface SongSource extends ByteSource {
  /** Where it is shown as another type than its own. */
  type?: string;
}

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
  const source = await viewSong(type, request.url, file).catch((error) => {
    // A drive cannot be ejected while a file on it is open.
    void file.close();
    throw error;
  });
  if (source) return sendPart(request, source.type ?? type, source, file);
  void file.close();
  return new Response('Gone', { status: 410 });
}

/** Undefined when the file is another one than that which the player has begun with. */
async function viewSong(type: string, address: string, file: FileHandle): Promise<SongSource | undefined> {
  if (type === 'audio/aiff') {
    const wav = await viewAsWav(file);
    if (wav) return { ...wav, type: 'audio/wav' };
  }
  // Only the player's addresses, which have such an ending, are used for one playing alone.
  const isForPlayer = new URL(address).search !== '';
  if (!isForPlayer) return viewAsItIs(file);
  if (type.endsWith('/mp4')) return viewAsFirstSeen(address, file, findMp4Sound);
  const mp4 = type === 'audio/mpeg' && (await viewAsMp4(address, file));
  if (mp4) return { ...mp4, type: 'audio/mp4' };
  if (type === 'audio/mpeg' || type === 'audio/aac') return viewAsFirstSeen(address, file, findSoundBehindTag);
  return viewAsItIs(file);
}

async function viewAsItIs(file: FileHandle): Promise<ByteSource> {
  const { size } = await file.stat();
  return { size, read: (start, end) => file.createReadStream({ start, end, autoClose: false }) };
}

/** Without ranges the player could not jump: every cue point would play the beginning. */
function sendPart(request: Request, type: string, { size, read }: ByteSource, file: FileHandle): Response {
  // The browser would copy whole songs to the disk, for addresses that never come again.
  const headers = new Headers({ 'Content-Type': type, 'Accept-Ranges': 'bytes', 'Cache-Control': 'no-store' });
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
