import { type FileHandle, open } from 'node:fs/promises';
import { extname } from 'node:path';
import { Readable } from 'node:stream';
import { askDrive } from '../../files/drive-calls';
import { logger } from '../../logger';
import { viewAsWav } from './aiff-as-wav';
import { type ByteSource, parseRange } from './byte-range';
import {
  type FindSound,
  findMp4Sound,
  findSoundBehindTag,
  findSoundOfFlac,
  findSoundOfOgg,
  viewAsFirstSeen,
} from './moved-sound';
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

/** Where the sound lies that has to stay in its place while a song plays, by the file's type. */
const FIND_SOUND: Record<string, FindSound> = {
  'audio/mp4': findMp4Sound,
  'video/mp4': findMp4Sound,
  'audio/mpeg': findSoundBehindTag,
  'audio/aac': findSoundBehindTag,
  'audio/flac': findSoundOfFlac,
  'audio/ogg': findSoundOfOgg,
};

/** The player asks for more when it has used that up. */
const LARGEST_PART = 2 * 1024 * 1024;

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
  const mp4 = type === 'audio/mpeg' && (await viewAsMp4(address, file));
  if (mp4) return { ...mp4, type: 'audio/mp4' };
  const findSound = FIND_SOUND[type];
  return findSound ? viewAsFirstSeen(address, file, findSound) : viewAsItIs(file);
}

async function viewAsItIs(file: FileHandle): Promise<ByteSource> {
  const { size } = await file.stat();
  return { size, read: (start, end) => file.createReadStream({ start, end, autoClose: false }) };
}

/** Without ranges the player could not jump: every cue point would play the beginning. */
async function sendPart(
  request: Request,
  type: string,
  { size, read }: ByteSource,
  file: FileHandle,
): Promise<Response> {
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
  if (!range) {
    headers.set('Content-Length', `${size}`);
    const body = Readable.from(read(0, size - 1), { objectMode: false }).once('close', () => void file.close());
    return new Response(Readable.toWeb(body) as ReadableStream, { status: 200, headers });
  }
  // Windows lets nobody replace a file that is open: a song that plays would get no cue points and no tags.
  const { start } = range;
  const end = Math.min(range.end, start + LARGEST_PART - 1);
  const pieces: Buffer[] = [];
  try {
    for await (const piece of read(start, end)) pieces.push(piece);
  } finally {
    await file.close();
  }
  const body = Buffer.concat(pieces);
  headers.set('Content-Length', `${body.length}`);
  headers.set('Content-Range', `bytes ${start}-${start + body.length - 1}/${size}`);
  return new Response(body, { status: 206, headers });
}
