/*
 * Answers the window's requests for previews by fetching the address in `u` and passing the sound
 * on. Each request is first parsed, then held against the allowed hosts, and only then fetched, so
 * a refused address causes no traffic. Answers from pools also go through a check of size and type
 * before their body is streamed, while DJ City's get a fixed type. No state is kept between
 * requests.
 */
import { extname } from 'node:path';
import { logger } from '../logger';

/** A record pool whose previews the window may play. */
export interface PreviewPool {
  /**
   * The window sends it along to say whose sign-in a preview needs.
   */
  slug: string;
  /** Every host of the pool: its site, and those that serve previews. */
  hosts: string[];
  /** The hosts that serve nothing but previews, so that the address need not look like a sound file. */
  previewHosts: string[];
  /** Fetches with the user's sign-in at the pool, where its previews need one. */
  fetchSignedIn?: typeof fetch;
}

/**
 * Exactly this many bytes still pass; one more is too many. It is held against the announced
 * length and against the bytes that really come.
 */
const SIZE_CAP = 20 * 1024 * 1024;
/**
 * Counts for the whole transfer, since the signal also ends a body that is still being read.
 */
const TIME_LIMIT_MS = 30_000;

/**
 * Keys are in lower case with their dot, as `soundTypeOf` looks them up. A type found here wins
 * over what the server says.
 */
const EXTENSIONS: Record<string, string> = {
  '.mp3': 'audio/mpeg',
  '.m4a': 'audio/mp4',
  '.aac': 'audio/aac',
  '.ogg': 'audio/ogg',
};

/**
 * What a server may announce when the ending tells nothing. The video types in it are all passed
 * on as `video/mp4`.
 */
const PLAYABLE_TYPES = [
  'audio/mpeg',
  'audio/mp4',
  'audio/aac',
  'audio/ogg',
  'audio/wav',
  'audio/flac',
  'audio/webm',
  'video/mp4',
  'video/quicktime',
  'video/x-m4v',
];

/** Fetches previews of record pools for the window, which may not fetch them itself. Only known hosts are asked. */
export class PoolPreviews {
  /**
   * Asked anew for each request, so a changed list counts at once.
   */
  readonly #pools: () => PreviewPool[];
  /**
   * While it is undefined, no address matches and every DJ City preview is refused.
   */
  readonly #djCityHost: string | undefined;

  constructor(pools: () => PreviewPool[], djCityHost: string | undefined) {
    this.#pools = pools;
    this.#djCityHost = djCityHost;
  }

  /**
   * An arrow function, like `servePool`, so that it can be handed over as a handler without losing
   * `this`.
   */
  serveDjCity = async (request: Request): Promise<Response> => {
    const target = readTarget(request);
    if (target instanceof Response) return target;
    const { protocol, host, pathname } = target;
    const isPreview = pathname.startsWith('/preview/') && pathname.toLowerCase().endsWith('.mp3');
    // `host` includes a port that is not the default one, so an address with such a port is
    // refused here.
    if (protocol !== 'https:' || host !== this.#djCityHost || !isPreview) return refuse('djcity-preview', target);

    const upstream = await fetchPreview(fetch, target, request, { Accept: 'audio/mpeg' });
    const headers = previewHeaders(upstream, 'audio/mpeg');
    headers.set('Cache-Control', 'public, max-age=300, immutable');
    return new Response(upstream.body, { status: upstream.status, statusText: upstream.statusText, headers });
  };

  servePool = async (request: Request): Promise<Response> => {
    const target = readTarget(request);
    if (target instanceof Response) return target;
    const pools = this.#pools();
    if (!pools.some((pool) => isPreviewOf(pool, target))) return refuse('djpool-preview', target);

    const slug = new URL(request.url).searchParams.get('slug');
    // The sign-in goes along only if the slug names a pool and the address is on one of that same
    // pool's preview hosts. Otherwise the plain `fetch` is used, and the preview is still served.
    const signedIn = pools.find(
      (pool) => pool.slug === slug && pool.previewHosts.includes(target.hostname),
    )?.fetchSignedIn;
    try {
      const upstream = await fetchPreview(signedIn ?? fetch, target, request);
      return passOn(upstream, target, soundTypeOf(target));
    } catch (error) {
      logger.warn(`🔊 [PROTOCOL] djpool-preview upstream fetch failed: ${(error as Error).message}`);
      return new Response('Bad Gateway', { status: 502 });
    }
  };
}

/** Whether the window may play what lies at an address. */
export function isPreviewOf(
  { hosts, previewHosts }: Pick<PreviewPool, 'hosts' | 'previewHosts'>,
  target: URL,
): boolean {
  // Host names must match exactly; a subdomain has to be listed itself.
  const { protocol, hostname } = target;
  const isSound = hosts.includes(hostname) && soundTypeOf(target) !== undefined;
  return protocol === 'https:' && (previewHosts.includes(hostname) || isSound);
}

/**
 * Looks at the path only: `/a.MP3?x=1` gives `audio/mpeg`, `/stream?id=a.mp3` gives undefined.
 */
function soundTypeOf({ pathname }: URL): string | undefined {
  return EXTENSIONS[extname(pathname).toLowerCase()];
}

/**
 * Yields either the address or a finished 400 answer, which the caller must return as it is.
 */
function readTarget(request: Request): URL | Response {
  const address = new URL(request.url).searchParams.get('u');
  if (!address) return new Response('Missing u', { status: 400 });
  return URL.canParse(address) ? new URL(address) : new Response('Bad u', { status: 400 });
}

function refuse(kind: string, target: URL): Response {
  logger.warn(`🔊 [PROTOCOL] Rejected ${kind} target: ${withoutQuery(target)}`);
  return new Response('Forbidden', { status: 403 });
}

function fetchPreview(
  fetchThrough: typeof fetch,
  target: URL,
  request: Request,
  headers: Record<string, string> = {},
): Promise<Response> {
  // Passed on so that the player can ask for a part of the sound, as it does when seeking.
  const range = request.headers.get('Range');
  // The hosts were checked for this address only. A redirect could lead to any other, so it counts
  // as a failure.
  return fetchThrough(target, {
    // The length of a compressed answer is not that of its content.
    headers: { 'Accept-Encoding': 'identity', ...(range && { Range: range }), ...headers },
    redirect: 'error',
    signal: AbortSignal.timeout(TIME_LIMIT_MS),
  });
}

async function passOn(upstream: Response, target: URL, knownType: string | undefined): Promise<Response> {
  // A missing header gives 0 and passes; `cutAtCap` then does the counting.
  const length = Number(upstream.headers.get('Content-Length'));
  if (length > SIZE_CAP) {
    // The body will not be read, so it is cancelled to end the transfer.
    await upstream.body?.cancel();
    logger.warn(`🔊 [PROTOCOL] djpool-preview upstream too large (${length} bytes): ${withoutQuery(target)}`);
    return new Response('Preview too large', { status: 502 });
  }
  // `Audio/WAV; x=1` becomes `audio/wav`. Without the header it is an empty text, which is not in
  // the list.
  const announced = (upstream.headers.get('Content-Type') ?? '').toLowerCase().split(';', 1).join('').trim();
  if (!knownType && !PLAYABLE_TYPES.includes(announced)) {
    await upstream.body?.cancel();
    logger.warn(
      `🔊 [PROTOCOL] djpool-preview disallowed upstream Content-Type '${announced}': ${withoutQuery(target)}`,
    );
    return new Response('Unsupported media type', { status: 415 });
  }
  const type = knownType ?? announced.replace(/^video\/.*/, 'video/mp4');
  const { status, statusText, body } = upstream;
  // The status is kept because a 206 must reach the player as such, together with its
  // `Content-Range`.
  return new Response(body?.pipeThrough(cutAtCap()) ?? null, {
    status,
    statusText,
    headers: previewHeaders(upstream, type),
  });
}

/**
 * Only the headers named here pass; others, such as cookies, stay behind. `nosniff` keeps the
 * browser to the type that was chosen.
 */
function previewHeaders(upstream: Response, type: string): Headers {
  const headers = new Headers({ 'Content-Type': type, 'X-Content-Type-Options': 'nosniff' });
  for (const name of ['Content-Length', 'Content-Range', 'Accept-Ranges']) {
    const value = upstream.headers.get(name);
    if (value) headers.set(name, value);
  }
  return headers;
}

/** A server that does not say how much it sends may send without end. */
function cutAtCap(): TransformStream<Uint8Array, Uint8Array> {
  let total = 0;
  return new TransformStream({
    transform(chunk, controller) {
      // The chunk that crosses the limit is not passed on. The error breaks the stream, so the
      // reader sees a failure and not a sound that seems complete.
      total += chunk.byteLength;
      if (total > SIZE_CAP) controller.error(new Error('Preview exceeded max size'));
      else controller.enqueue(chunk);
    },
  });
}

/**
 * For the log: the query of an address may hold a token.
 */
function withoutQuery({ origin, pathname }: URL): string {
  return origin + pathname;
}
