import { randomUUID } from 'node:crypto';
import { ReadableStream } from 'node:stream/web';
import type { JsonList } from '../desktop-shell';
import type { PageHost } from '../page-host';

const HOST = 'lists';
/** How long a list waits to be fetched. A page that was left in the meantime never fetches its list. */
const PATIENCE_MS = 60_000;

/** The parts of long answers, each until its page has fetched it. */
export class WaitingLists {
  readonly #parts = new Map<string, Uint8Array | Promise<Uint8Array>>();

  constructor(pages: PageHost) {
    pages.mount(HOST, async (request) => {
      const name = HOST + new URL(request.url).pathname;
      const part = this.#parts.get(name);
      this.#parts.delete(name);
      if (!part) return new Response('Not Found', { status: 404 });
      const bytes = await part;
      const headers = {
        // The page then need not take ever more memory while a part comes in, which would double its work.
        'Content-Length': String(bytes.length),
        // Nobody asks for this address again, and the browser would write the whole list to the disk.
        'Cache-Control': 'no-store',
      };
      // Given the bytes themselves, it would copy them.
      return new Response(ReadableStream.from([bytes]) as BodyInit, { headers });
    });
  }

  /** Yields the addresses of the parts, below that of this start. */
  add({ parts }: JsonList): string[] {
    const list = randomUUID();
    const names = parts.map((_, index) => `${HOST}/${list}/${index}`);
    for (const [index, name] of names.entries()) this.#parts.set(name, parts[index] ?? new Uint8Array());
    setTimeout(() => names.forEach((name) => void this.#parts.delete(name)), PATIENCE_MS).unref();
    return names;
  }
}
