import type { MessageKey } from '../../locales/locale';
import { type AIAgentsState, NO_SET, withLoadedSet } from '../active-set';
import { AbandonedConversationError } from '../ai-agents-api';
import type { GenerateResponse } from '../discovery-records';
import { withAssistantMessage, withQuestion, withUserMessage } from './conversation';

const MAX_EXCHANGES_PER_RUN = 16;
const MAX_HYDRATION_RETRIES = 12;
const HYDRATION_RETRY_DEFAULT_SECONDS = 60;
/** Nobody waits longer, and no timer can wait for weeks. */
const HYDRATION_RETRY_MOST_SECONDS = 3600;

/** What one message of the user has led to so far. */
export interface Run {
  exchanges: number;
  /** For the service to fetch music. */
  waits: number;
  isHydrating: boolean;
}

export const NEW_RUN: Run = { exchanges: 0, waits: 0, isHydrating: false };

/** Why the service has not answered the user: an error, or the text that says it. */
export type Trouble = { error: unknown } | { message: MessageKey };

export type NextStep =
  | { do: 'ask' }
  | { do: 'wait'; seconds: number }
  /** The user has the word, or the set is there. */
  | { do: 'rest' }
  | { do: 'tell'; trouble: Trouble }
  /** The service has ended the conversation. */
  | { do: 'start over' };

type UsageReport = [event: string, parameters?: Record<string, string | number>];

interface Exchanged {
  state: AIAgentsState;
  run: Run;
  next: NextStep;
  reports: UsageReport[];
}

/** Before the service is asked. What an earlier answer has led to no longer counts. */
export const thinking = (state: AIAgentsState): AIAgentsState => ({
  ...state,
  ...NO_SET,
  phases: [],
  offTopicMessage: null,
  hydratingMessage: null,
  isThinking: true,
});

/** What the service's answer, or none, makes of the conversation, and what comes next. */
export function takeInAnswer(before: AIAgentsState, run: Run, answer: GenerateResponse): Exchanged {
  const state = silent(before);
  if (answer.status === 'hydrating') return afterHydrating(before, run, answer);

  const isHydrated: UsageReport[] = run.isHydrating ? [hydrated(run, answer.status.replaceAll('-', '_'))] : [];
  const exchanges = run.exchanges + 1;
  const step = {
    run: { ...run, exchanges, isHydrating: false },
    next: { do: 'rest' } as NextStep,
    reports: isHydrated,
  };
  const { brief = null, name = null } = answer;

  if (answer.status === 'ready') {
    const tracks = answer.tracks ?? [];
    const set = { id: answer.generatedPlaylistId ?? '', name, brief, tracks };
    const turns = state.history.filter(({ role }) => role === 'user').length;
    return {
      ...step,
      state: { ...withLoadedSet(state, set), phases: answer.phases ?? [], laterAnswers: {} },
      reports: [...isHydrated, ['ai_agents_generated', { track_count: tracks.length, brief_turn_count: turns }]],
    };
  }
  if (answer.status === 'off-topic') {
    return { ...step, state: { ...state, offTopicMessage: answer.followUpMessage ?? '' } };
  }

  const { followUpQuestion, missingField, hint, followUpOptions: options } = answer;
  const question = followUpQuestion ?? '';
  const asked = withQuestion(withAssistantMessage({ ...state, pendingBrief: brief }, question), {
    question,
    missingField,
    hint,
    options,
  });
  if (!missingField || !Object.hasOwn(state.laterAnswers, missingField)) {
    return { ...step, state: { ...asked, laterAnswers: {} } };
  }
  const { [missingField]: known = '', ...laterAnswers } = state.laterAnswers;
  const answered = { ...withUserMessage(asked, known), laterAnswers };
  return exchanges < MAX_EXCHANGES_PER_RUN
    ? { ...step, state: { ...answered, isThinking: true }, next: { do: 'ask' } }
    : { ...step, state: answered, next: tell('ai.replay-limit') };
}

/** Takes in that no answer has come. */
export function takeInFailure(before: AIAgentsState, run: Run, error: unknown): Exchanged {
  const state = silent(before);
  return error instanceof AbandonedConversationError
    ? { state, run, next: { do: 'start over' }, reports: [['ai_agents_abandoned_by_server']] }
    : { state, run, next: { do: 'tell', trouble: { error } }, reports: [] };
}

/** Such an answer is no exchange: the same message is sent again. */
function afterHydrating(state: AIAgentsState, run: Run, answer: GenerateResponse): Exchanged {
  if (run.waits === MAX_HYDRATION_RETRIES) {
    return {
      state: silent(state),
      run,
      next: tell('ai.catalogue-limit'),
      reports: [hydrated(run, 'gave_up')],
    };
  }
  const { brief = null, followUpQuestion = null, retryAfterSeconds } = answer;
  const asked = retryAfterSeconds && retryAfterSeconds > 0 ? retryAfterSeconds : HYDRATION_RETRY_DEFAULT_SECONDS;
  const seconds = Math.min(asked, HYDRATION_RETRY_MOST_SECONDS);
  return {
    state: { ...state, phases: [], pendingBrief: brief, hydratingMessage: followUpQuestion },
    run: { ...run, waits: run.waits + 1, isHydrating: true },
    next: { do: 'wait', seconds },
    reports: [],
  };
}

const silent = (state: AIAgentsState): AIAgentsState => ({ ...state, isThinking: false, hydratingMessage: null });

const hydrated = ({ waits }: Run, resolved_status: string): UsageReport => [
  'ai_agents_hydrating',
  { retry_count: waits, resolved_status },
];

const tell = (message: MessageKey): NextStep => ({ do: 'tell', trouble: { message } });
