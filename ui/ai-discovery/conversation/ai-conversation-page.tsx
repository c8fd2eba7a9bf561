/*
 * Runs the page of an AI conversation from the wish to the finished set. A wish in the address
 * goes to begin and is then taken out of the address; until that is done nothing is drawn. After
 * that the view reads the shared store and draws the past turns, the open question or the
 * progress, and an unanswered request. Answers and edits go back through the functions of the
 * hook; the view itself only remembers which turn is being edited. Once a set exists, its phases
 * are played and the user is taken to it.
 */
import Alert from '@mui/material/Alert';
import AlertTitle from '@mui/material/AlertTitle';
import Button from '@mui/material/Button';
import Stack from '@mui/material/Stack';
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { useNavigate, useSearchParams } from 'react-router';
import { TryAgain } from '../../kit/answers/try-again';
import { showNotice } from '../../kit/notice';
import { useNavigationHistory } from '../../kit/page/navigation-history';
import { useText } from '../../locales/use-text';
import { useAIAgentsStore } from '../ai-agents-store';
import { briefHeadline } from '../brief-words';
import { hintOf, skipChipOf } from './brief-fields';
import { turnsOf } from './conversation';
import { ConversationHeader } from './conversation-header';
import { ConversationTurnCard } from './conversation-turn-card';
import { DiscoveryPhasesProgress } from './discovery-phases-progress';
import { useAIConversation } from './use-ai-conversation';

const RESET_NOTICE_MS = 2400;

/** Begins with the wish in the address. Without one it shows the conversation as the user left it. */
export default function AIConversationPage() {
  const text = useText();
  const navigate = useNavigate();
  const [parameters] = useSearchParams();
  // A prompt of spaces becomes empty and counts as none.
  const prompt = parameters.get('prompt')?.trim();
  const { begin, cancel, abandoned, ...conversation } = useAIConversation();

  // As effect events, this and the goodbye below see the latest functions without making their
  // effects run again on each render.
  const start = useEffectEvent((wish: string) => {
    begin(wish);
    // Whoever comes back here does not ask for it again.
    void navigate('/ai-agents/new', { replace: true });
  });
  useEffect(() => {
    if (prompt) start(prompt);
  }, [prompt]);

  const sayGoodbye = useEffectEvent(() => showNotice(text('ai.reset'), 'info', { autoHideDuration: RESET_NOTICE_MS }));
  useEffect(() => {
    if (!abandoned) return;
    sayGoodbye();
    // Cancelling waits as long as the notice stays. The cleanup drops the timer when the page is
    // left. A new identity of cancel would show the notice again and start the wait anew.
    const timer = setTimeout(cancel, RESET_NOTICE_MS);
    return () => clearTimeout(timer);
  }, [abandoned, cancel]);

  // The stored conversation is still the one before.
  if (prompt) return null;
  return <ConversationView {...conversation} isOver={abandoned} onCancel={cancel} />;
}

interface ConversationViewProps
  extends Pick<ReturnType<typeof useAIConversation>, 'unanswered' | 'submitAnswer' | 'editAnswerAt' | 'retry'> {
  /** Nothing can be said any more. */
  isOver: boolean;
  onCancel: () => void;
}

function ConversationView(props: ConversationViewProps) {
  const { unanswered, submitAnswer, editAnswerAt, retry, isOver, onCancel } = props;
  const text = useText();
  const { goOnTo } = useNavigationHistory();
  const state = useAIAgentsStore();
  const { followUpQuestion, currentHint, currentMissingField, currentFollowUpOptions, activePlaylistId } = state;
  // Undefined means no edit. Turn 0 is the wish and can be edited too, so the checks compare with
  // undefined and not for truth.
  const [editedTurn, setEditedTurn] = useState<number>();
  const isBusy = state.isThinking || isOver;
  const turns = turnsOf(state);
  // A hint of spaces counts as none and gives way to the standard hint for the field.
  const sayHint = (hint: string | null, field: string | null) => (hint?.trim() ? hint : text(hintOf(field)));

  // Shared by the open question and the progress without a set. One needs a question and the other
  // needs none, so they never claim it together.
  const latest = useRef<HTMLDivElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: whenever something new stands at the end
  useEffect(() => {
    latest.current?.scrollIntoView({ behavior: 'smooth', block: 'end' });
  }, [followUpQuestion, state.isThinking]);

  // With turn 1 of four being edited, turn 0 is locked, turn 1 is open, and turns 2 and 3 are
  // dimmed, since withTurnEdited cuts off what follows the edited turn. The key of the open card
  // holds the history's length and the options, so a change in either mounts a fresh card.
  return (
    <>
      <ConversationHeader name={briefHeadline(state.pendingBrief, text('ai.title'))} onCancel={onCancel} />
      <Stack sx={{ flexShrink: 0, gap: 1.5, width: '100%', maxWidth: 860, marginInline: 'auto', paddingBottom: 2 }}>
        {turns.map(({ question, hint, field, answer }, turn) => (
          <ConversationTurnCard
            // biome-ignore lint/suspicious/noArrayIndexKey: a turn is known by its place
            key={turn}
            question={question ?? text('ai.your-request')}
            hint={question === undefined ? undefined : sayHint(hint, field)}
            answer={answer}
            editing={turn === editedTurn}
            dimmed={editedTurn !== undefined && turn > editedTurn}
            busy={isBusy || (editedTurn !== undefined && turn < editedTurn)}
            onStartEdit={() => setEditedTurn(turn)}
            onCancelEdit={() => setEditedTurn(undefined)}
            onSubmit={(changed) => {
              // Closes the edit first: the progress that leads to a set is held back while a turn
              // is being edited.
              setEditedTurn(undefined);
              editAnswerAt(turn, changed);
            }}
          />
        ))}
        {state.offTopicMessage !== null && (
          <Alert
            severity="warning"
            action={
              editedTurn === undefined && (
                <Button size="small" color="inherit" onClick={() => setEditedTurn(turns.length - 1)}>
                  {text('ai.edit-answer')}
                </Button>
              )
            }
          >
            <AlertTitle>{text('ai.off-topic')}</AlertTitle>
            {state.offTopicMessage}
          </Alert>
        )}
        {followUpQuestion && !activePlaylistId && (
          <ConversationTurnCard
            ref={latest}
            key={JSON.stringify([state.history.length, currentFollowUpOptions])}
            active
            question={followUpQuestion}
            hint={sayHint(currentHint, currentMissingField)}
            skipChip={skipChipOf(currentMissingField)}
            options={currentFollowUpOptions ?? undefined}
            busy={isBusy}
            dimmed={editedTurn !== undefined}
            onSubmit={submitAnswer}
          />
        )}
        {state.isThinking && !followUpQuestion && (
          <DiscoveryPhasesProgress ref={latest} phases={state.phases} statusMessage={state.hydratingMessage} />
        )}
        {/* It would take an answer away that is just being changed. */}
        {activePlaylistId && editedTurn === undefined && (
          <DiscoveryPhasesProgress
            phases={state.phases}
            onComplete={() => goOnTo(`/ai-agents/${encodeURIComponent(activePlaylistId)}`)}
          />
        )}
        {unanswered && (
          <Alert severity={unanswered.severity} action={<TryAgain onClick={retry} label={text('ai.try-again')} />}>
            {unanswered.message}
          </Alert>
        )}
      </Stack>
    </>
  );
}
