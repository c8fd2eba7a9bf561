import { z } from 'zod';
import { isRefusal, messageOf } from '../../common/failures';
import { Refusal } from '../../common/refusal';
import { askMain } from '../kit/ask-main';
import { askCloud, CloudError, type CloudRefusal, cloudAddress, sendToCloud } from '../services/api';
import { type BrivoraEventsResponse, eventsResponseSchema } from './brivora-records';

const connection = z.object({ connected: z.boolean() });
const token = z.object({ accessToken: z.string() });

/** The page of the service where a user signs in with their browser. */
export const fetchBrivoraAuthUrl = () => askCloud(z.object({ url: z.string() }), ['brivora', 'auth', 'url']);

export const fetchBrivoraAuthStatus = () => askCloud(connection, ['brivora', 'auth', 'status']);

/** Connects the account by a code that the service shows its user. */
export async function verifyBrivoraCode(code: string): Promise<z.infer<typeof connection>> {
  try {
    return await askCloud(connection, ['brivora', 'auth', 'verify-code'], { body: { code }, failure: describeCode });
  } catch (error) {
    const isCodeRefused = error instanceof CloudError && error.status < 500;
    throw isCodeRefused ? new Refusal('brivora-code-refused', { words: error.message }) : error;
  }
}

function describeCode({ status, body }: CloudRefusal): string {
  try {
    return JSON.parse(body).message || `HTTP ${status}`;
  } catch {
    return 'Invalid or expired code';
  }
}

export const fetchBrivoraToken = () =>
  askCloud(token, ['brivora', 'auth', 'token'], { on: { 401: () => refuse('brivora-not-connected') } });

const refreshBrivoraToken = () =>
  askCloud(token, ['brivora', 'auth', 'refresh'], {
    method: 'POST',
    on: { 401: () => refuse('brivora-expired') },
  });

/** The cloud refuses with the same status when it does not know its own user any more: then the next question fails too. */
async function refuse(key: 'brivora-not-connected' | 'brivora-expired'): Promise<never> {
  await fetchBrivoraAuthStatus();
  throw new Refusal(key);
}

export const disconnectBrivora = () => sendToCloud(['brivora', 'auth', 'disconnect'], { method: 'DELETE' });

/** Reads from the service, with a new token when it does not take the one at hand any more. */
export async function brivoraFetch<Answer>(schema: z.ZodType<Answer>, path: string): Promise<Answer> {
  const read = async (accessToken: string): Promise<Answer> => {
    const { success, data, error } = schema.safeParse(await askMain('brivora:fetch', { path, accessToken }));
    if (success) return data;
    console.error(`[Brivora] The answer to ${path} cannot be read:`, error);
    throw new Refusal('brivora-unreadable');
  };
  const { accessToken } = await fetchBrivoraToken();
  try {
    return await read(accessToken);
  } catch (error) {
    if (brivoraErrorStatus(error) !== 401) throw error;
    console.warn('[Brivora] 401 on stored token, force-refreshing and retrying once');
    return read((await renewToken(accessToken)).accessToken);
  }
}

const SAME_MOMENT_MS = 10_000;
let renewal: { refused: string; token: ReturnType<typeof refreshBrivoraToken> } | undefined;

/** The reads of one event are refused together. A new token for each would make the others' worthless. */
function renewToken(refused: string): ReturnType<typeof refreshBrivoraToken> {
  if (renewal?.refused === refused) return renewal.token;
  const own = { refused, token: refreshBrivoraToken() };
  const forget = () => {
    if (renewal === own) renewal = undefined;
  };
  own.token.then(() => setTimeout(forget, SAME_MOMENT_MS), forget);
  renewal = own;
  return own.token;
}

/** Null for what an event need not have, and has not. */
export async function brivoraFetchOrNull<Answer>(schema: z.ZodType<Answer>, path: string): Promise<Answer | null> {
  try {
    return await brivoraFetch(schema.nullable(), path);
  } catch (error) {
    if (brivoraErrorStatus(error) === 404) return null;
    throw error;
  }
}

/** The status with which the service refused, when it was the service. */
export function brivoraErrorStatus(error: unknown): number | undefined {
  const [, status] = /^Brivora API (\d{3})\b/.exec(messageOf(error)) ?? [];
  return status ? Number(status) : undefined;
}

/** The account is no longer connected, whatever the status said a moment ago. */
export const isBrivoraConnectionLost = (error: unknown): boolean =>
  brivoraErrorStatus(error) === 401 || isRefusal(error, 'brivora-not-connected', 'brivora-expired');

export interface EventsPage {
  page: number;
  per_page: number;
}

export const fetchBrivoraEvents = (params: EventsPage): Promise<BrivoraEventsResponse> =>
  brivoraFetch(eventsResponseSchema, cloudAddress(['events'], { ...params }));
