import { randomBytes } from 'node:crypto';
import { readFile } from 'node:fs/promises';
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { extname, isAbsolute, join, relative, resolve } from 'node:path';
import type { Duplex } from 'node:stream';
import { Readable } from 'node:stream';
import { pipeline } from 'node:stream/promises';
import type { ReadableStream as NodeReadableStream } from 'node:stream/web';
import { type WebSocket, WebSocketServer } from 'ws';
import type { MountedApart, PageHost } from '../../platform/page-host';
import { logger } from '../logger';

const LOCAL_SERVER_PORT = 51741;

/** Answers the requests for one host of `harbenlow://`; it sees the address as the page wrote it. */
type SchemeHandler = (request: Request) => Response | Promise<Response>;

const CONTENT_TYPES: Record<string, string> = {
  '.html': 'text/html',
  '.js': 'application/javascript',
  '.css': 'text/css',
  '.json': 'application/json',
  '.png': 'image/png',
  '.jpg': 'image/jpeg',
  '.jpeg': 'image/jpeg',
  '.gif': 'image/gif',
  '.svg': 'image/svg+xml',
  '.ico': 'image/x-icon',
  '.woff': 'font/woff',
  '.woff2': 'font/woff2',
  '.ttf': 'font/ttf',
  '.eot': 'application/vnd.ms-fontobject',
};

const PAGE_HEADERS = {
  'Access-Control-Allow-Origin': '*',
  'Access-Control-Allow-Methods': 'GET, POST, PUT, DELETE, OPTIONS',
  'Access-Control-Allow-Headers': 'Origin, X-Requested-With, Content-Type, Accept',
};

/** In a development run the page comes from another server, so every answer may cross origins. */
const SCHEME_HEADERS = {
  'Access-Control-Allow-Origin': '*',
  'Access-Control-Allow-Methods': 'GET, POST, PUT, PATCH, DELETE, OPTIONS',
  'Access-Control-Allow-Headers': '*, Authorization',
  'Access-Control-Expose-Headers': '*',
};

/**
 * Serves the window: its built files to anyone on this computer, everything else only below the secret of this start.
 * The page's address stays the same when another program holds its port: the browser is told where to look.
 */
export class PageServer implements PageHost {
  readonly address = `http://localhost:${LOCAL_SERVER_PORT}`;
  readonly pageOrigin = new URL(process.env.DEV_RENDERER_URL || this.address).origin;
  readonly secret = newSecret();
  /** Where the entry page and its files lie. Without it no page is served, as in a development run. */
  pagesFolder: string | undefined;
  readonly #handlers = new Map<string, SchemeHandler>();
  /** By the first part of their addresses, which nobody can guess. */
  readonly #apart = new Map<string, SchemeHandler>();
  readonly #socketListeners = new Map<string, (socket: WebSocket, path: string) => void>();
  readonly #sockets = new WebSocketServer({
    noServer: true,
    maxPayload: 256 * 1024 * 1024,
    // Hundreds of requests that arrive at once would otherwise keep the thread until the last is answered.
    allowSynchronousEvents: false,
  });
  readonly #server = createServer((request, response) => this.#answer(request, response)).on(
    'upgrade',
    (request: IncomingMessage, connection: Duplex, head: Buffer) => this.#upgrade(request, connection, head),
  );

  get port(): number {
    return (this.#server.address() as AddressInfo).port;
  }

  /** Has the handler answer `harbenlow://<host>/…`. */
  mount(host: string, handler: SchemeHandler): void {
    this.#handlers.set(host, handler);
  }

  mountApart(handler: SchemeHandler): MountedApart {
    const name = newSecret();
    this.#apart.set(name, handler);
    return { address: `${this.address}/${name}`, unmount: () => void this.#apart.delete(name) };
  }

  acceptSockets(host: string, listener: (socket: WebSocket, path: string) => void): void {
    this.#socketListeners.set(host, listener);
  }

  listen(port: number): Promise<void> {
    return new Promise((resolve, reject) => {
      this.#server.once('error', reject);
      this.#server.listen(port, '127.0.0.1', () => {
        this.#server.off('error', reject);
        resolve();
      });
    });
  }

  close(): Promise<void> {
    for (const socket of this.#sockets.clients) socket.terminate();
    this.#server.closeAllConnections();
    return new Promise((resolve, reject) => this.#server.close((error) => (error ? reject(error) : resolve())));
  }

  async #answer(request: IncomingMessage, response: ServerResponse): Promise<void> {
    const url = request.url ?? '/';
    try {
      const inner = this.#belowSecret(url);
      const apart = this.#apart.get(hostOf(url.slice(1)));
      if (apart) await this.#serveScheme(apart, url.slice(1), request, response);
      else if (inner === undefined) await this.#servePageFile(url.replace(/[?#].*/s, ''), response);
      else await this.#serveScheme(this.#handlers.get(hostOf(inner)), inner, request, response);
    } catch (error) {
      if (response.destroyed) return;
      logger.error('Error serving file:', error);
      if (response.headersSent) response.destroy();
      else sendText(response, 500, 'Internal Server Error');
    }
  }

  /** What follows the secret in an address that carries it. */
  #belowSecret(url: string): string | undefined {
    const start = `/${this.secret}/`;
    return url.startsWith(start) ? url.slice(start.length) : undefined;
  }

  async #servePageFile(path: string, response: ServerResponse): Promise<void> {
    if (!this.pagesFolder) return sendText(response, 404, 'Not Found');
    const wanted = extname(path) ? path : '/index.html';
    const file = resolve(this.pagesFolder, wanted.slice(1));
    const inside = relative(this.pagesFolder, file);
    if (inside.startsWith('..') || isAbsolute(inside)) return sendText(response, 403, 'Forbidden');

    const content = await readIfThere(file);
    if (content) {
      const type = CONTENT_TYPES[extname(file).toLowerCase()] ?? 'application/octet-stream';
      response.writeHead(200, { 'Content-Type': type, ...PAGE_HEADERS }).end(content);
      return;
    }
    const entryPage = wanted.startsWith('/assets/')
      ? undefined
      : await readIfThere(join(this.pagesFolder, 'index.html'));
    if (entryPage) response.writeHead(200, { 'Content-Type': 'text/html' }).end(entryPage);
    else sendText(response, 404, 'Not Found');
  }

  async #serveScheme(
    handler: SchemeHandler | undefined,
    inner: string,
    request: IncomingMessage,
    response: ServerResponse,
  ): Promise<void> {
    if (request.method === 'OPTIONS') {
      response.writeHead(204, SCHEME_HEADERS).end();
      return;
    }
    if (!handler) return sendText(response, 404, 'Not Found');
    const answer = await handler(toWebRequest(inner, request));
    response.writeHead(answer.status, answer.statusText, { ...SCHEME_HEADERS, ...Object.fromEntries(answer.headers) });
    if (!answer.body) response.end();
    // The page breaks off a transfer whenever the player jumps; that is no failure.
    else await pipeline(Readable.fromWeb(answer.body as NodeReadableStream), response).catch(() => response.destroy());
  }

  #upgrade(request: IncomingMessage, connection: Duplex, head: Buffer): void {
    const inner = this.#belowSecret(request.url ?? '');
    const listener = inner === undefined ? undefined : this.#socketListeners.get(hostOf(inner));
    if (inner === undefined || !listener || request.headers.origin !== this.pageOrigin) {
      connection.end('HTTP/1.1 403 Forbidden\r\nConnection: close\r\n\r\n');
      return;
    }
    this.#sockets.handleUpgrade(request, connection, head, (socket) => {
      listener(socket, inner.slice(hostOf(inner).length + 1));
    });
  }
}

/** Starts the window's server on its own port, or on any free one when that is taken. */
export async function createLocalServer(): Promise<PageServer> {
  const server = new PageServer();
  await server.listen(LOCAL_SERVER_PORT).catch(async (error: NodeJS.ErrnoException) => {
    if (error.code !== 'EADDRINUSE' && error.code !== 'EACCES') throw error;
    await server.listen(0);
  });
  logger.startup(`🌐 [SERVER] Local HTTP server started on http://localhost:${server.port}`);
  return server;
}

function newSecret(): string {
  return randomBytes(24).toString('base64url');
}

function hostOf(inner: string): string {
  return /^[^/?]*/.exec(inner)?.[0] ?? '';
}

function toWebRequest(inner: string, request: IncomingMessage): Request {
  const hasBody = request.method !== 'GET' && request.method !== 'HEAD';
  return new Request(`harbenlow://${inner}`, {
    method: request.method,
    headers: request.headers as Record<string, string>,
    ...(hasBody && { body: Readable.toWeb(request) as ReadableStream, duplex: 'half' }),
  });
}

async function readIfThere(file: string): Promise<Buffer | undefined> {
  try {
    return await readFile(file);
  } catch (error) {
    if (['ENOENT', 'ENOTDIR'].includes((error as NodeJS.ErrnoException).code ?? '')) return undefined;
    throw error;
  }
}

function sendText(response: ServerResponse, status: number, text: string): void {
  response.writeHead(status, { 'Content-Type': 'text/plain' }).end(text);
}
