/** Ends a request with a status and words for whoever reads the answer. */
export class HttpError extends Error {
  constructor(
    readonly status: number,
    message: string,
  ) {
    super(message);
  }
}

/** A handler of the page server from a function that may raise `HttpError`. `path` is what follows the host. */
export function answering(work: (request: Request, path: string) => Promise<Response>) {
  return async (request: Request): Promise<Response> => {
    try {
      return await work(request, new URL(request.url).pathname.slice(1));
    } catch (error) {
      if (error instanceof HttpError) return new Response(error.message, { status: error.status });
      throw error;
    }
  };
}

/** The body's JSON record; an empty body counts as an empty one. */
export async function readRecord(request: Request): Promise<Record<string, unknown>> {
  const text = await request.text();
  try {
    const value: unknown = JSON.parse(text || '{}');
    if (typeof value === 'object' && value !== null && !Array.isArray(value)) return value as Record<string, unknown>;
  } catch {
    // Answered like every other body that holds no record.
  }
  throw new HttpError(400, 'The body holds no JSON record');
}

export function bearerToken(request: Request): string {
  return request.headers.get('authorization')?.replace(/^Bearer /, '') ?? '';
}
