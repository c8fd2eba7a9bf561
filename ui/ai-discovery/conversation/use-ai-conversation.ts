/*
 * Ties the conversation in the store to one screen: each action first puts the history in order,
 * then starts a run that asks the service about the last message. At most one run counts at a
 * time, because a new one aborts the one before. What the run returns is kept here as `end` and
 * decides which trouble is shown, while answers and questions go straight to the store. Closing
 * the screen aborts the run and clears the thinking state, as the store outlives the screen.
 */
import { useCallback, useEffect, useRef, useState } from 'react';
import { useNavigate } from 'react-router';
import { setDraft } from '../../accounts/drafts';
import { explainFailure } from '../../locales/explain-failure';
import { useText } from '../../locales/use-text';
import { analytics } from '../../services/analytics';
import { useAIAgentsStore } from '../ai-agents-store';
import { ANSWER_DRAFT } from './answer-input';
import { endsWithUser } from './conversation';
import { type NextStep, type Trouble, thinking } from './exchange';
import { runConversation } from './run-conversation';

const { getState, setState } = useAIAgentsStore;

/** The user spoke last, and the service is not asked any more. Says why, as far as that is known. */
interface Unanswered {
  severity: 'error' | 'info';
  message: string;
}

/** Leads the conversation while its screen is shown. What is still under way when that closes is stopped. */
export function useAIConversation() {
  const text = useText();
  const navigate = useNavigate();
  const running = useRef<AbortController>(undefined);
  const [end, setEnd] = useState<NextStep>();
  // True also after a stop or a restart, when no run has ended here and `end` is undefined; the
  // message is then only informative. An off-topic reply counts as an answer.
  const isUnanswered = useAIAgentsStore(
    (state) => !state.isThinking && !state.activePlaylistId && state.offTopicMessage === null && endsWithUser(state),
  );
  const abandoned = end?.do === 'start over';

  const run = useCallback(async () => {
    // The signal is kept in a local constant, so a run that was replaced still sees its own abort
    // and cannot set `end` over the newer one.
    running.current?.abort();
    running.current = new AbortController();
    const { signal } = running.current;
    setEnd(undefined);
    setDraft(ANSWER_DRAFT, '');
    setState(thinking);
    const last = await runConversation(signal);
    if (!signal.aborted) setEnd(last);
  }, []);

  const stop = useCallback(() => {
    // An aborted run writes nothing more to the store, so the flags are cleared here. If
    // `isThinking` stayed true, answers, edits and retries would be refused.
    running.current?.abort();
    setState({ isThinking: false, hydratingMessage: null });
  }, []);
  useEffect(() => stop, [stop]);

  const begin = useCallback(
    (prompt: string) => {
      // Clearing comes first, or the prompt would become another turn of the old conversation.
      getState().clearAll();
      getState().appendUserMessage(prompt);
      void run();
    },
    [run],
  );

  const submitAnswer = (answer: string) => {
    if (!answer.trim() || getState().isThinking) return;
    // Answers kept from an edit would otherwise be given for the user when the service asks for
    // those fields again.
    setState({ laterAnswers: {} });
    getState().appendUserMessage(answer.trim());
    void run();
  };

  const editAnswerAt = (userTurnIndex: number, answer: string) => {
    if (!answer.trim() || getState().isThinking) return;
    // An edit before may have left answers that the service has not come back to yet.
    const { laterAnswers: waiting, editUserTurnAt } = getState();
    // For the same field, the answer that this edit returns replaces the one that was waiting;
    // other waiting fields stay.
    const laterAnswers = { ...waiting, ...editUserTurnAt(userTurnIndex, answer.trim()) };
    setState({ laterAnswers });
    analytics.logEvent('ai_agents_answer_edited', {
      user_turn_index: userTurnIndex,
      cached_answers: Object.keys(laterAnswers).length,
    });
    void run();
  };

  const retry = () => {
    // The history is left as it is, so the same last message is sent again.
    if (!getState().isThinking) void run();
  };

  const cancel = useCallback(() => {
    // Logged before `clearAll`, which would leave no history to report.
    analytics.logEvent('ai_agents_cancelled', { had_history: getState().history.length > 0 });
    stop();
    setDraft(ANSWER_DRAFT, '');
    getState().clearAll();
    void navigate('/ai-agents');
  }, [navigate, stop]);

  const say = (trouble: Trouble) =>
    'message' in trouble ? text(trouble.message) : explainFailure(trouble.error as Error, text) || text('ai.failed');
  const unanswered: Unanswered =
    end?.do === 'tell'
      ? { severity: 'error', message: say(end.trouble) }
      : { severity: 'info', message: text('ai.unanswered') };

  return {
    abandoned,
    unanswered: isUnanswered && !abandoned ? unanswered : undefined,
    begin,
    submitAnswer,
    editAnswerAt,
    retry,
    cancel,
  };
}
