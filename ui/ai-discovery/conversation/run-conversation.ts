import { analytics } from '../../services/analytics';
import { generatePlaylist } from '../ai-agents-api';
import { useAIAgentsStore } from '../ai-agents-store';
import type { ConversationMessage, GenerateRequest } from '../discovery-records';
import { NEW_RUN, type NextStep, takeInAnswer, takeInFailure } from './exchange';

/**
 * Sends what the user said last, and goes on until they have the word again. Returns what is left to do then, and nothing
 * when it was stopped: what comes after that changes nothing.
 */
export async function runConversation(signal: AbortSignal): Promise<NextStep | undefined> {
  const { getState, setState } = useAIAgentsStore;
  for (let run = NEW_RUN; ; ) {
    const request = toRequest(getState().history);
    const exchanged = await generatePlaylist(request, signal).then(
      (answer) => takeInAnswer(getState(), run, answer),
      (error: unknown) => takeInFailure(getState(), run, error),
    );
    if (signal.aborted) return undefined;

    setState(exchanged.state);
    for (const report of exchanged.reports) analytics.logEvent(...report);
    run = exchanged.run;
    const { next } = exchanged;
    if (next.do === 'wait') await pause(next.seconds, signal);
    else if (next.do !== 'ask') return next;
    if (signal.aborted) return undefined;
  }
}

function toRequest(history: readonly ConversationMessage[]): GenerateRequest {
  const earlier = history.slice(0, -1);
  const message = history.at(-1)?.content ?? '';
  return earlier.length > 0 ? { message, history: earlier } : { message };
}

/** Ends early when the signal aborts. */
function pause(seconds: number, signal: AbortSignal): Promise<void> {
  return new Promise((resolve) => {
    const timer = setTimeout(resolve, seconds * 1000);
    signal.addEventListener('abort', () => {
      clearTimeout(timer);
      resolve();
    });
  });
}
