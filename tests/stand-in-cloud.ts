import { createServer, type IncomingMessage, type Server, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { buffer } from 'node:stream/consumers';
import { type CloudRequest, Refused, type Routes } from './cloud/routes';

/** What becomes of a request in place of an answer. */
export type Trouble =
  | 'connection lost'
  /** Everything is done, but a server on the way has stopped waiting for the answer. */
  | 'answer lost'
  | { status: number; headers?: Record<string, string>; body?: string }
  /** Answers late, and then as it should. */
  | { delayMs: number };

const HEADERS = {
  'Access-Control-Allow-Origin': '*',
  'Access-Control-Allow-Headers': 'Authorization, Content-Type',
  'Access-Control-Allow-Methods': 'GET, POST, PATCH, DELETE',
  'Access-Control-Expose-Headers': 'Retry-After',
};

/** A cloud for tests and for trying things out. It knows what the routes know that it is given, and keeps it in memory. */
export class StandInCloud {
  /** Each request that reached it, answered or not. */
  readonly requests: CloudRequest[] = [];
  /**
   * By the beginning of a path: what comes over its next requests, one after the other. In between, `undefined` lets one
   * through.
   */
  troubles: Record<string, (Trouble | undefined)[]> = {};
  readonly #server: Server;
  readonly #routes: [method: string, path: string[], answer: Routes[string]][];

  private constructor(areas: Routes[]) {
    this.#routes = areas.flatMap(Object.entries<Routes[string]>).map(([route, answer]) => {
      const [method = '', path = ''] = route.split(' ');
      return [method, path.split('/'), answer];
    });
    this.#server = createServer((request, response) => void this.#answer(request, response));
  }

  /** On a port of its own unless one is named. */
  static async start(areas: Routes[], port = 0): Promise<StandInCloud> {
    const cloud = new StandInCloud(areas);
    await new Promise<void>((resolve) => cloud.#server.listen(port, '127.0.0.1', resolve));
    return cloud;
  }

  get url(): string {
    return `http://127.0.0.1:${(this.#server.address() as AddressInfo).port}`;
  }

  stop(): void {
    this.#server.close();
    this.#server.closeAllConnections();
  }

  async #answer(incoming: IncomingMessage, response: ServerResponse): Promise<void> {
    const send = (status: number, body: string | Uint8Array = '', headers = {}) =>
      void response.writeHead(status, { ...HEADERS, ...headers }).end(body);
    if (incoming.method === 'OPTIONS') return send(204);

    const request = await readRequest(incoming);
    this.requests.push(request);
    const [, troubles] = Object.entries(this.troubles).find(([path]) => request.path.startsWith(path)) ?? [];
    const trouble = troubles?.shift();
    if (trouble === 'connection lost') return void incoming.socket.destroy();
    if (trouble === 'answer lost') {
      await this.#find(request)?.(request);
      return send(504);
    }
    if (trouble && 'status' in trouble) return send(trouble.status, trouble.body, trouble.headers);
    if (trouble) await new Promise((resolve) => setTimeout(resolve, trouble.delayMs));

    try {
      const answer = await this.#find(request)?.(request);
      if (answer instanceof Response) {
        return send(answer.status, Buffer.from(await answer.arrayBuffer()), Object.fromEntries(answer.headers));
      }
      return answer === undefined
        ? send(204)
        : send(200, JSON.stringify(answer), { 'Content-Type': 'application/json' });
    } catch (error) {
      if (error instanceof Refused) return send(error.status, JSON.stringify(error.body));
      console.error(`The stand-in cloud failed at ${request.method} ${request.path}:`, error);
      return send(500);
    }
  }

  #find(request: CloudRequest): Routes[string] {
    const parts = request.path.split('/');
    for (const [method, path, answer] of this.#routes) {
      const fits = path.length === parts.length && path.every((part, at) => part.startsWith(':') || part === parts[at]);
      if (method !== request.method || !fits) continue;
      for (const [at, part] of path.entries()) {
        if (part.startsWith(':')) request.params[part.slice(1)] = decodeURIComponent(parts[at] ?? '');
      }
      return answer;
    }
    throw new Refused(404);
  }
}

async function readRequest(incoming: IncomingMessage): Promise<CloudRequest> {
  const url = new URL(incoming.url ?? '/', 'http://cloud');
  const bytes = await buffer(incoming);
  const type = incoming.headers['content-type'] ?? '';
  const isForm = type.startsWith('multipart/form-data');
  return {
    method: incoming.method ?? 'GET',
    path: url.pathname,
    query: url.searchParams,
    params: {},
    token: incoming.headers.authorization?.replace(/^Bearer /, ''),
    body: bytes.length > 0 && !isForm ? JSON.parse(bytes.toString()) : undefined,
    form: isForm ? await new Response(bytes, { headers: { 'Content-Type': type } }).formData() : undefined,
  };
}
