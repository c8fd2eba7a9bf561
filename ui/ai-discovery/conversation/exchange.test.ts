/*
 * Plays scripted answers of the service through takeInAnswer and takeInFailure and checks what is
 * to be done next, what the state is and what gets reported. No request is sent: play feeds each
 * answer to the step that came from the one before, by default starting from a conversation that
 * holds just the wish. The first tests cover single outcomes and the wait for a catalogue; the
 * later ones cover edits, where kept answers are given again when the service asks for the same
 * field.
 */
import { expect, test, vi } from 'vitest';
import { type AIAgentsState, NO_SET } from '../active-set';
import type { GenerateResponse } from '../discovery-records';
import { NO_CONVERSATION, withQuestion, withTurnEdited, withUserMessage } from './conversation';

vi.mock('../../accounts/accounts', () => ({ accounts: Promise.resolve({}) }));
const { AbandonedConversationError } = await import('../ai-agents-api');
const { CloudError } = await import('../../services/api');
const { NEW_RUN, takeInAnswer, takeInFailure, thinking } = await import('./exchange');

type Answer = GenerateResponse | Error;

const ask = (missingField: string): Answer => ({ status: 'more', followUpQuestion: `${missingField}?`, missingField });
/**
 * Zero seconds are offered, yet the table expects a wait of 60.
 */
const hydrating: Answer = { status: 'hydrating', followUpQuestion: 'Digging…', retryAfterSeconds: 0 };
const offTopic: Answer = { status: 'off-topic', followUpMessage: 'Only music' };
const ready: Answer = {
  status: 'ready',
  generatedPlaylistId: 'set-1',
  tracks: [{ position: 1, title: 'Harbour' }],
  phases: [{ label: 'Mixing', ms: 900 }],
};
const refusal = { status: 410, statusText: 'Gone', body: '', reason: '', headers: new Headers() };
const abandoned = new AbandonedConversationError(new CloudError('Goodbye', refusal), {});
const lost = new TypeError('Failed to fetch');

const begun = thinking(withUserMessage({ ...NO_CONVERSATION, ...NO_SET }, 'Party'));

/** Lets the service give these answers, one after the other. Tells the last step, and all that was reported. */
function play(answers: Answer[], state: AIAgentsState = begun) {
  // State and run are handed on from step to step, while reports are gathered, as each step tells
  // only its own.
  let step = { state, run: NEW_RUN, next: {}, reports: [] as unknown[] };
  for (const answer of answers) {
    const taken =
      answer instanceof Error
        ? takeInFailure(step.state, step.run, answer)
        : takeInAnswer(step.state, step.run, answer);
    step = { ...taken, reports: [...step.reports, ...taken.reports] };
  }
  return step;
}

const said = ({ history }: AIAgentsState) => history.map(({ content }) => content).join(' ');

test.each<[what: string, answers: Answer[], next: object, state: Partial<AIAgentsState>]>([
  [
    'a question gives the user the word',
    [ask('occasion')],
    { do: 'rest' },
    { followUpQuestion: 'occasion?', currentMissingField: 'occasion', isThinking: false },
  ],
  [
    'a set is there to be opened',
    [ready],
    { do: 'rest' },
    { activePlaylistId: 'set-1', phases: [{ label: 'Mixing', ms: 900 }], isThinking: false },
  ],
  [
    'a catalogue is waited for',
    [hydrating],
    { do: 'wait', seconds: 60 },
    { hydratingMessage: 'Digging…', isThinking: true },
  ],
  [
    'after the wait the answer counts',
    [hydrating, hydrating, ask('occasion')],
    { do: 'rest' },
    { hydratingMessage: null, followUpQuestion: 'occasion?' },
  ],
  [
    'the wait has an end',
    Array(13).fill(hydrating),
    { do: 'tell', trouble: { message: 'ai.catalogue-limit' } },
    { hydratingMessage: null, isThinking: false },
  ],
  ['what is no music is refused', [offTopic], { do: 'rest' }, { offTopicMessage: 'Only music', isThinking: false }],
  [
    'a lost connection is told',
    [hydrating, lost],
    { do: 'tell', trouble: { error: lost } },
    { hydratingMessage: null, isThinking: false },
  ],
  ['the service can end it', [abandoned], { do: 'start over' }, { isThinking: false }],
])('%s', (_what, answers, next, expected) => {
  const step = play(answers);
  // The next step must match exactly; the state is checked just for the fields named in the row.
  expect(step.next).toEqual(next);
  expect(step.state).toMatchObject(expected);
});

test('tells how long users wait for a catalogue', () => {
  expect(play([hydrating, offTopic]).reports).toEqual([
    ['ai_agents_hydrating', { retry_count: 1, resolved_status: 'off_topic' }],
  ]);
  // Twelve waits are allowed; the thirteenth catalogue answer gives up, with 12 as the count and
  // one report for the whole wait.
  expect(play(Array(13).fill(hydrating)).reports).toEqual([
    ['ai_agents_hydrating', { retry_count: 12, resolved_status: 'gave_up' }],
  ]);
});

const turn = (state: AIAgentsState, field: string, answer: string): AIAgentsState => {
  // The question has to be taken in first: withUserMessage notes the field that is open at that
  // moment.
  const asked = play([ask(field)], state).state;
  return thinking(withUserMessage(asked, answer));
};

test('after an edit, answers that the service asks for again are given by themselves', () => {
  const told = turn(turn(turn(begun, 'occasion', 'wedding'), 'genre_blend', 'pop'), 'genre_blend', 'rock');
  // The user's turns are 0 Party, 1 wedding, 2 pop and 3 rock. Changing turn 1 cuts the history
  // before "wedding" and keeps the later answers by field, so rock overwrites pop.
  const { conversation, laterAnswers } = withTurnEdited(told, 1, 'club night');
  expect([said(conversation), laterAnswers]).toEqual(['Party occasion? club night', { genre_blend: 'rock' }]);
  const edited = { ...conversation, laterAnswers };
  expect(edited.turnMissingFields).toEqual([null, 'occasion']);

  // The kept answer is added without the user, so the service has to be asked again.
  const replayed = play([ask('genre_blend')], edited);
  expect([replayed.next, said(replayed.state)]).toEqual([
    { do: 'ask' },
    'Party occasion? club night genre_blend? rock',
  ]);
  // A connection that breaks meanwhile loses none of them.
  expect(play([lost], edited).state.laterAnswers).toEqual({ genre_blend: 'rock' });
  // A question for a field without a kept answer gives the user the word and drops the kept ones.
  const other = play([ask('era_band')], edited);
  expect([other.next, other.state.followUpQuestion, other.state.laterAnswers]).toEqual([
    { do: 'rest' },
    'era_band?',
    {},
  ]);
});

test('a service that asks on and on is stopped', () => {
  const laterAnswers = Object.fromEntries(Array.from({ length: 20 }, (_, index) => [`field-${index}`, 'yes']));
  // Twenty answers are kept but sixteen are asked for, so the stop comes from the limit and not
  // from a lack of answers.
  const answers = Object.keys(laterAnswers).slice(0, 16).map(ask);
  expect(play(answers, { ...begun, laterAnswers }).next).toEqual({
    do: 'tell',
    trouble: { message: 'ai.replay-limit' },
  });
});

test('an edit past the last turn cuts nothing', () => {
  const asked = withQuestion(begun, { question: 'occasion?', missingField: 'occasion' });
  // Turn 7 is not there, so the text answers the open question. withQuestion adds no message to
  // the history, which is why "occasion?" is not among the words.
  const { conversation } = withTurnEdited(asked, 7, 'wedding');
  expect([said(conversation), conversation.turnMissingFields]).toEqual(['Party wedding', [null, 'occasion']]);
});
