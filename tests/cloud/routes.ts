/** What the cloud answers in one area, by "GET /playlists/:id". `undefined` is an empty answer, a `Response` goes as it is. */
export type Routes = Record<string, (request: CloudRequest) => unknown>;

export interface CloudRequest {
  method: string;
  path: string;
  query: URLSearchParams;
  /** The parts of the path that the route names with a colon. */
  params: Record<string, string>;
  /** The token of the signed-in user. */
  token: string | undefined;
  // Each route knows what it is sent.
  // biome-ignore lint/suspicious/noExplicitAny: as above
  body: any;
  form: FormData | undefined;
}

/** Answers with another status than success. */
export class Refused extends Error {
  constructor(
    readonly status: number,
    readonly body: object = {},
  ) {
    super(`HTTP ${status}`);
  }
}

/** Who asks, by their token. */
export function signedIn({ token }: CloudRequest): string {
  if (!token) throw new Refused(401);
  return token;
}
