import type { BrivoraFetchRequest } from '../../common/events';
import type { Reason } from '../../common/failures';
import { Refusal } from '../../common/refusal';
import { loggableAddress, withLoggableAddresses } from '../loggable-address';
import { logger } from '../logger';
import { handleWithAuth } from '../shell/requests';
import { brivoraAddress } from './brivora-path';
import { logResponseShape } from './response-shape';

const TIME_LIMIT_MS = 30_000;
const LONGEST_MESSAGE = 200;

/** Reads from the events service in the window's name. The token comes with each request and is kept nowhere. */
export function setupBrivoraHandlers(): void {
  handleWithAuth('brivora:has-address', () => baseUrl() !== undefined);
  handleWithAuth('brivora:fetch', (_request, request) => readFromBrivora(request));
}

/** Undefined when neither this run nor its build names the service. */
function baseUrl(): string | undefined {
  const url: string | undefined = process.env.BRIVORA_API_BASE_URL || import.meta.env.VITE_BRIVORA_API_BASE_URL;
  return url?.replace(/\/$/, '') || undefined;
}

async function readFromBrivora({ path, method, accessToken }: BrivoraFetchRequest): Promise<object | null> {
  const base = baseUrl();
  if (!base) throw new Error('This build of Harbenlow does not name the events service.');
  const address = brivoraAddress(base, path);
  const verb = (method || 'GET').toUpperCase();
  if (verb !== 'GET') throw new Error(`Brivora method ${verb} is not allowed`);
  if (!accessToken || typeof accessToken !== 'string') throw new Error('Brivora access token is required');

  logger.info(`[Brivora] ${verb} ${loggableAddress(address.href)}`);
  const response = await fetch(address, {
    headers: { Authorization: `Bearer ${accessToken}`, 'Content-Type': 'application/json' },
    signal: AbortSignal.timeout(TIME_LIMIT_MS),
  }).catch(throwUnreachable);
  if (!response.ok) throw await toError(response, address, accessToken);
  const body = readJson(await response.text().catch(throwUnreachable));
  if (process.env.DEBUG_BRIVORA_RESPONSES === '1') logResponseShape(path.split('?')[0] ?? '', body);
  absolutizeStorageUrls(body, address.origin);
  return body;
}

/** No answer, or one that breaks off. The network's own words for it say nothing to a user. */
function throwUnreachable(error: Error): never {
  throw Object.assign(error, { reason: { key: 'brivora-unreachable' } satisfies Reason });
}

/** A network that wants its visitors to sign in first answers with a page of its own. */
function readJson(text: string): object | null {
  try {
    return JSON.parse(text);
  } catch {
    throw new Refusal('brivora-unreadable');
  }
}

/** The window reads the status from the first words. Some services quote the token that they do not take. */
async function toError(response: Response, address: URL, accessToken: string): Promise<Error> {
  const text = (await response.text().catch(() => '')).replaceAll(accessToken, '…');
  logger.error(`[Brivora] ${response.status} ${loggableAddress(address.href)}: ${withLoggableAddresses(text)}`);
  const message = messageIn(text) || text;
  const short = message.length > LONGEST_MESSAGE ? `${message.slice(0, LONGEST_MESSAGE)}…` : message;
  return new Error(`Brivora API ${response.status}: ${short}${missingScope(response)}`);
}

function messageIn(text: string): string | undefined {
  try {
    const { message } = JSON.parse(text) ?? {};
    return typeof message === 'string' ? message : undefined;
  } catch {
    // A page in place of JSON is told as it is.
    return undefined;
  }
}

function missingScope({ status, headers }: Response): string {
  const challenge = headers.get('www-authenticate') ?? '';
  if (status !== 403 || !challenge.includes('insufficient_scope')) return '';
  const [, scope] = /scope="([^"]+)"/i.exec(challenge) ?? [];
  return scope ? ` (requires scope: ${scope})` : '';
}

/** Photos that the service keeps itself come without its name. */
function absolutizeStorageUrls(value: unknown, origin: string): void {
  if (!value || typeof value !== 'object') return;
  for (const [name, member] of Object.entries(value)) {
    if (name === 'photoUrl' && typeof member === 'string' && member.startsWith('/v1/storage/')) {
      (value as Record<string, unknown>)[name] = origin + member;
    } else absolutizeStorageUrls(member, origin);
  }
}
