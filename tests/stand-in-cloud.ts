import { createServer, type IncomingMessage, type Server, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { json } from 'node:stream/consumers';
import type { SearchedTrack } from '../ui/tag-suggestions/search/merged-tracks';
import type { MetadataSearchRequest } from '../ui/tag-suggestions/search/metadata-search';
import type { SearchedEntry } from '../ui/tag-suggestions/search/searched-entry';

/** What becomes of a request in place of an answer. */
type Trouble = 'connection lost' | { status: number; headers?: Record<string, string>; body?: string };

const HEADERS = {
  'Access-Control-Allow-Origin': '*',
  'Access-Control-Allow-Headers': 'Authorization, Content-Type',
  'Access-Control-Expose-Headers': 'Retry-After',
};

/** A cloud that knows music, for tests: it answers the search for better tags over HTTP. */
export class StandInCloud {
  /** The titles of each request that reached it, answered or not. */
  readonly asked: string[][] = [];
  /** Comes over the next requests, one after the other; in between, `undefined` lets one through. */
  troubles: (Trouble | undefined)[] = [];
  readonly #server: Server;

  private constructor(know: (track: SearchedTrack) => SearchedEntry) {
    this.#server = createServer((request, response) => void this.#answer(request, response, know));
  }

  static async start(know: (track: SearchedTrack) => SearchedEntry, port = 0): Promise<StandInCloud> {
    const cloud = new StandInCloud(know);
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

  async #answer(request: IncomingMessage, response: ServerResponse, know: (track: SearchedTrack) => SearchedEntry) {
    const send = (status: number, body = '', headers = {}) =>
      response.writeHead(status, { ...HEADERS, ...headers }).end(body);
    if (request.method === 'OPTIONS') return send(204);
    if (request.url !== '/metadata-search/bulk') return send(404);
    const { tracks, services } = (await json(request)) as MetadataSearchRequest;
    this.asked.push(tracks.map(({ title }) => title));
    const trouble = this.troubles.shift();
    if (trouble === 'connection lost') return request.socket.destroy();
    if (trouble) return send(trouble.status, trouble.body, trouble.headers);
    const entries = tracks.map(know);
    const totalFound = entries.filter(({ found }) => found).length;
    const answer = { totalSearched: tracks.length, totalFound, servicesSearched: services, tracks: entries };
    return send(200, JSON.stringify({ ...answer, searchedAt: new Date().toISOString(), processingTimeMs: 1 }));
  }
}
