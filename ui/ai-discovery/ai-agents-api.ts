/*
 * Calls the AI endpoints for generating, refining, listing, fetching and deleting sets, and turns
 * refusals into errors that callers can tell apart. Requests that expect an answer go through
 * ask(), which has it checked against a schema; deletion expects none. A refusal is read twice:
 * failure() words its message, and throwAIAgentsError() then picks the error class and attaches
 * the parsed body.
 */
import type { z } from 'zod';
import { askCloud, CloudError, type CloudOptions, type CloudPath, sendToCloud } from '../services/api';
import {
  type GeneratedPlaylist,
  type GeneratedPlaylistList,
  type GenerateRequest,
  type GenerateResponse,
  generatedPlaylistListSchema,
  generatedPlaylistSchema,
  generateResponseSchema,
  type RefineResponse,
  refineResponseSchema,
} from './discovery-records';
import { listInConsole } from './list-in-console';

/** How many sets come in one page of the list. */
export const SETS_PER_PAGE = 50;

/** The service refused, in its own words where it gave any. */
export class AIAgentsApiError extends Error {
  /**
   * Widened to string, since the literal type would keep the subclass from setting a name of its
   * own.
   */
  override readonly name: string = 'AIAgentsApiError';
  readonly reason: CloudError['reason'];
  readonly status: number;

  constructor(
    refused: CloudError,
    /** The body of the answer, unless it was no JSON. */
    readonly payload: unknown,
  ) {
    super(refused.message);
    this.reason = refused.reason;
    this.status = refused.status;
  }
}

/** The service has ended the conversation: only a new one leads on. */
export class AbandonedConversationError extends AIAgentsApiError {
  override readonly name = 'AbandonedConversationError';
}

/** One exchange of the conversation. */
export async function generatePlaylist(request: GenerateRequest, signal?: AbortSignal): Promise<GenerateResponse> {
  const answer = await ask(generateResponseSchema, ['ai', 'playlist', 'generate'], { body: request, signal });
  // Checking for "ready" also narrows the union to an answer with tracks; other answers go back
  // unlisted.
  if (answer.status === 'ready') listInConsole('generate', answer.tracks);
  return answer;
}

/** Changes a stored set as the user asks. It has to be fetched again then. */
export async function refinePlaylist(
  id: string,
  request: { message: string },
  signal?: AbortSignal,
): Promise<RefineResponse> {
  const answer = await ask(refineResponseSchema, ['ai', 'playlist', id, 'refine'], { body: request, signal });
  listInConsole('refine', answer.tracks);
  return answer;
}

/**
 * skip counts sets, not pages: with the default take, the second page starts at 50.
 */
export function listGeneratedPlaylists(
  skip = 0,
  take = SETS_PER_PAGE,
  signal?: AbortSignal,
): Promise<GeneratedPlaylistList> {
  return ask(generatedPlaylistListSchema, ['ai', 'generated-playlists'], { query: { skip, take }, signal });
}

export async function fetchGeneratedPlaylist(id: string, signal?: AbortSignal): Promise<GeneratedPlaylist> {
  const set = await ask(generatedPlaylistSchema, ['ai', 'playlist', id], { signal });
  listInConsole(`fetch ${id}`, set.tracks);
  return set;
}

export async function deleteGeneratedPlaylist(id: string): Promise<void> {
  await sendToCloud(['ai', 'playlist', id], { method: 'DELETE', failure }).catch(throwAIAgentsError);
}

function ask<Answer>(schema: z.ZodType<Answer>, path: CloudPath, options: CloudOptions): Promise<Answer> {
  return askCloud(schema, path, { ...options, failure }).catch(throwAIAgentsError);
}

const failure: CloudOptions['failure'] = ({ status, body }) => {
  const payload = readPayload(body);
  // A missing or empty followUpMessage gives the fixed words. String() covers messages of other
  // types: { message: 42 } becomes "42".
  if (isAbandoned(status, payload)) return String(payload.followUpMessage || 'Conversation abandoned');
  return isRecord(payload) && 'message' in payload
    ? String(payload.message)
    : `AI Music Discovery API call failed (${status})`;
};

function throwAIAgentsError(error: unknown): never {
  // Anything else is passed on as it came, since it has no refusal to read.
  if (!(error instanceof CloudError)) throw error;
  const payload = readPayload(error.refusal.body);
  const Kind = isAbandoned(error.status, payload) ? AbandonedConversationError : AIAgentsApiError;
  throw new Kind(error, payload);
}

function isAbandoned(status: number, payload: unknown): payload is Record<string, unknown> {
  // Both signs are required; a 409 with the same status word stays a general error.
  return status === 410 && isRecord(payload) && payload.status === 'abandoned';
}

const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

/**
 * An empty or non-JSON body gives undefined, so that reading a refusal cannot fail with a parse
 * error of its own.
 */
function readPayload(body: string): unknown {
  try {
    return JSON.parse(body);
  } catch {
    return undefined;
  }
}
