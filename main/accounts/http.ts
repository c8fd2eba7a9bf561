import type { IncomingMessage, ServerResponse } from 'node:http';
import { logger } from '../logger';

const MAX_BODY = 8 * 1024 * 1024;

export interface HttpAnswer {
  status: number;
  type: string;
  body: string | Uint8Array;
}

/** Ends the request with a status and words for whoever reads the answer. */
export class HttpError extends Error {
  constructor(
    readonly status: number,
    message: string,
  ) {
    super(message);
  }
}

/** Turns a function from request to answer into a handler of the page server. `path` is what follows the host. */
export function answering(work: (request: IncomingMessage, path: string) => Promise<HttpAnswer>) {
  return async (request: IncomingMessage, response: ServerResponse, path: string): Promise<void> => {
    const { status, type, body } = await work(request, path).catch(failure);
    response.writeHead(status, {
      'Content-Type': type,
      'X-Content-Type-Options': 'nosniff',
      'Cache-Control': 'no-store',
    });
    response.end(body);
  };
}

export function json(value: unknown, status = 200): HttpAnswer {
  return { status, type: 'application/json', body: JSON.stringify(value ?? null) };
}

export async function readBody(request: IncomingMessage): Promise<Buffer> {
  const chunks: Buffer[] = [];
  let size = 0;
  for await (const chunk of request as AsyncIterable<Buffer>) {
    size += chunk.length;
    if (size > MAX_BODY) throw new HttpError(413, 'Too large');
    chunks.push(chunk);
  }
  return Buffer.concat(chunks);
}

/** The body's JSON record; an empty body counts as an empty one. */
export async function readRecord(request: IncomingMessage): Promise<Record<string, unknown>> {
  const text = (await readBody(request)).toString();
  try {
    const value: unknown = JSON.parse(text || '{}');
    if (typeof value === 'object' && value !== null && !Array.isArray(value)) return value as Record<string, unknown>;
  } catch {
    // Answered like every other body that holds no record.
  }
  throw new HttpError(400, 'The body holds no JSON record');
}

export function bearerToken(request: IncomingMessage): string {
  return request.headers.authorization?.replace(/^Bearer /, '') ?? '';
}

function failure(error: unknown): HttpAnswer {
  if (error instanceof HttpError) return { status: error.status, type: 'text/plain', body: error.message };
  logger.error('[accounts] Request failed:', error);
  return { status: 500, type: 'text/plain', body: 'Internal Server Error' };
}
