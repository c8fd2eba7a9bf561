import type { z } from 'zod';
import type { Reason } from '../../common/failures';
import { Refusal } from '../../common/refusal';
import { accounts } from '../accounts/accounts';
import { errorForLog } from '../accounts/auth-errors';
import { API_URL } from '../config/build-settings';

interface ApiOptions extends RequestInit {
  headers?: Record<string, string>;
  /** Sends the signed-in user's token, and nothing at all when nobody is signed in. On unless switched off. */
  requireAuth?: boolean;
  /** An answer of status 401 comes back too. */
  readsUnauthorized?: boolean;
}

/** Characters of a refusal's body that an error's text shows. A server on the way can answer with a whole page. */
const LONGEST_BODY = 300;

class AuthenticationRequiredError extends Refusal<'sign-in-needed'> {
  override readonly name = 'AuthenticationRequiredError';

  constructor() {
    super('sign-in-needed');
  }
}

/** The cloud does not accept the user's token. */
export class AuthenticationFailedError extends Refusal<'sign-in-refused'> {
  override readonly name = 'AuthenticationFailedError';

  constructor() {
    super('sign-in-refused');
  }
}

/** The cloud answered, but refused what it was asked. */
export class CloudError extends Error {
  override readonly name = 'CloudError';
  readonly reason: Reason;

  constructor(
    message: string,
    readonly refusal: CloudRefusal,
  ) {
    super(message);
    this.reason = { key: 'cloud-refused', values: { words: message, status: refusal.status } };
  }

  get status(): number {
    return this.refusal.status;
  }
}

/** An answer that is no success. */
export interface CloudRefusal {
  status: number;
  statusText: string;
  /** As it came. Some servers on the way answer with a page. */
  body: string;
  /** The cloud's own words in that body, or the body itself where it is a plain text. */
  reason: string;
  headers: Headers;
}

type CloudQuery = Record<string, QueryValue | readonly QueryValue[]>;
type QueryValue = string | number | boolean | undefined;

/** The steps to a place below the cloud's address: `['playlists', 'curated', id]`. */
export type CloudPath = readonly (string | number)[];

export interface CloudOptions<Other = never> {
  /** GET, or POST with a body. */
  method?: 'GET' | 'POST' | 'PATCH' | 'DELETE';
  /** A form goes as such, anything else as JSON. */
  body?: unknown;
  /** A list gives one parameter an entry, and what is undefined none. */
  query?: CloudQuery;
  /** False sends no token, for what everybody may read. */
  requireAuth?: boolean;
  signal?: AbortSignal;
  /** The first words of the error's text, or the whole of it. */
  failure?: string | ((refusal: CloudRefusal) => string);
  /** Statuses that the caller reads itself. What its function returns is the answer, what it throws the failure. */
  on?: Record<number, (refusal: CloudRefusal) => Other>;
}

/**
 * Asks the cloud, and reads its answer by the schema. What the cloud refuses fails with a `CloudError`, unless `on` reads
 * that status.
 */
export function askCloud<Answer, Other = never>(
  schema: z.ZodType<Answer>,
  path: CloudPath,
  options: CloudOptions<Other> = {},
): Promise<Answer | Other> {
  return exchange(path, options, async (response) => {
    const { data, error } = schema.safeParse(readJson(await response.text().catch(throwUnreachable)));
    if (!error) return data as Answer;
    console.error(`The cloud's answer to ${cloudAddress(path)} cannot be read:`, error);
    throw new Refusal('cloud-unreadable');
  });
}

/** Sends and fetches what is no JSON, such as a picture, or what nobody reads: a success comes back unread. */
export function sendToCloud<Other = never>(
  path: CloudPath,
  options: CloudOptions<Other> = {},
): Promise<Response | Other> {
  return exchange(path, options, async (response) => response);
}

/**
 * Where something stands below the address of a service, ready to be sent. Steps that would lead elsewhere are refused:
 * many of them are ids that came from outside.
 */
export function cloudAddress(path: CloudPath, query: CloudQuery = {}): string {
  const steps = path.map((step) => {
    if (['', '.', '..'].includes(String(step))) throw new Error(`"${step}" cannot be a part of an address.`);
    return `/${encodeURIComponent(step)}`;
  });
  const parameters = Object.entries(query).flatMap(([name, value]) =>
    [value].flat().flatMap((one) => (one === undefined ? [] : [[name, String(one)]])),
  );
  return steps.join('') + (parameters.length > 0 ? `?${new URLSearchParams(parameters)}` : '');
}

async function exchange<Answer, Other>(
  path: CloudPath,
  { method, body, query, requireAuth, signal, failure = 'HTTP', on = {} }: CloudOptions<Other>,
  read: (response: Response) => Promise<Answer>,
): Promise<Answer | Other> {
  const response = await apiFetch(cloudAddress(path, query), {
    method: method ?? (body === undefined ? 'GET' : 'POST'),
    body: body === undefined || body instanceof FormData ? body : JSON.stringify(body),
    requireAuth,
    readsUnauthorized: 401 in on,
    signal,
  });
  if (response.ok) return read(response);

  const refusal = await readRefusal(response);
  const readByCaller = on[response.status];
  if (readByCaller) return readByCaller(refusal);
  throw new CloudError(typeof failure === 'string' ? describe(failure, refusal) : failure(refusal), refusal);
}

function readJson(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}

async function readRefusal(response: Response): Promise<CloudRefusal> {
  const { status, statusText, headers } = response;
  const body = await response.text().catch(() => '');
  return { status, statusText, body, reason: reasonIn(body), headers };
}

function reasonIn(body: string): string {
  try {
    const { message, error } = JSON.parse(body);
    return [message, error].find((words) => words && typeof words === 'string') ?? body;
  } catch {
    return body;
  }
}

/** "HTTP 503: Service Unavailable", "Failed to save recipe (409 Conflict): It exists already". */
function describe(firstWords: string, { status, statusText, body }: CloudRefusal): string {
  if (firstWords === 'HTTP') return [`HTTP ${status}`, statusText].filter(Boolean).join(': ');
  const details = body.length > LONGEST_BODY ? `${body.slice(0, LONGEST_BODY)}…` : body;
  return [`${firstWords} (${[status, statusText].filter(Boolean).join(' ')})`, details].filter(Boolean).join(': ');
}

/** Sends a request to the cloud and hands back its answer, of whatever status but 401, for the caller to judge. */
export async function apiFetch(target: string, options: ApiOptions = {}): Promise<Response> {
  const { headers, requireAuth = true, readsUnauthorized = false, ...request } = options;
  const url = target.startsWith('http') ? target : API_URL + target;
  const hasJsonBody = request.body && !(request.body instanceof FormData);

  const allHeaders = {
    ...(hasJsonBody && { 'Content-Type': 'application/json' }),
    ...headers,
    ...(requireAuth && (await authorization(url))),
  };
  const response = await fetch(url, { ...request, headers: allHeaders }).catch(throwUnreachable);
  if (response.status === 401 && !readsUnauthorized) throw new AuthenticationFailedError();
  return response;
}

/** No answer, or one that breaks off. The browser's own words for a lost connection are "Failed to fetch". */
function throwUnreachable(error: unknown): never {
  throw error instanceof TypeError ? Object.assign(error, { reason: { key: 'cloud-unreachable' } }) : error;
}

async function getAuthToken(): Promise<string | null> {
  try {
    const token = await (await accounts).idToken();
    if (!token) console.warn('No authenticated user found');
    return token;
  } catch (error) {
    console.error('Error getting Firebase auth token:', errorForLog(error));
    return null;
  }
}

/** The token is for the cloud alone: no other origin ever sees it. */
async function authorization(url: string): Promise<Record<string, string>> {
  const token = await getAuthToken();
  if (!token) throw new AuthenticationRequiredError();
  return new URL(url).origin === new URL(API_URL).origin ? { Authorization: `Bearer ${token}` } : {};
}
