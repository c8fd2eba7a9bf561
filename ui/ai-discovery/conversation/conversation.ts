import type { ConversationMessage, DiscoveryPhase, FollowUpOption, PlaylistBrief } from '../discovery-records';

/** What the user and the service have said, and what is open between them. */
export interface Conversation {
  /** Begins with the user's wish. Then questions and answers take turns. */
  history: ConversationMessage[];
  /** For each time that the user spoke: the part of the brief they were asked for. */
  turnMissingFields: (string | null)[];
  turnHints: (string | null)[];
  /** What followed an answer that the user has changed since, by field. It is given again when the service asks. */
  laterAnswers: Record<string, string>;
  followUpQuestion: string | null;
  currentMissingField: string | null;
  currentHint: string | null;
  currentFollowUpOptions: FollowUpOption[] | null;
  /** The service does not follow the user there. */
  offTopicMessage: string | null;
  /** The service fetches music and has to be asked again. */
  hydratingMessage: string | null;
  pendingBrief: PlaylistBrief | null;
  phases: DiscoveryPhase[];
  isThinking: boolean;
}

const NOTHING_OPEN = {
  followUpQuestion: null,
  currentMissingField: null,
  currentHint: null,
  currentFollowUpOptions: null,
  offTopicMessage: null,
  hydratingMessage: null,
};

export const NO_CONVERSATION: Conversation = {
  history: [],
  turnMissingFields: [],
  turnHints: [],
  laterAnswers: {},
  ...NOTHING_OPEN,
  pendingBrief: null,
  phases: [],
  isThinking: false,
};

export interface Question {
  question: string | null;
  missingField?: string | null;
  hint?: string | null;
  options?: FollowUpOption[] | null;
}

export const withQuestion = <State extends Conversation>(
  conversation: State,
  { question, missingField, hint, options }: Question,
): State => ({
  ...conversation,
  followUpQuestion: question,
  currentMissingField: missingField ?? null,
  currentHint: hint ?? null,
  currentFollowUpOptions: options ?? null,
});

/** The question in words. What is open about it stands beside. */
export const withAssistantMessage = <State extends Conversation>(conversation: State, content: string): State => ({
  ...conversation,
  history: [...conversation.history, { role: 'assistant', content }],
});

/** The wish, or an answer to the open question. */
export const withUserMessage = <State extends Conversation>(conversation: State, content: string): State => ({
  ...conversation,
  history: [...conversation.history, { role: 'user', content }],
  turnMissingFields: [...conversation.turnMissingFields, conversation.currentMissingField],
  turnHints: [...conversation.turnHints, conversation.currentHint],
  ...NOTHING_OPEN,
});

/**
 * Goes back to something that the user said, and has them say something else. Turns count what the user said, from 0.
 * What they answered later comes back by the field it was for.
 */
export function withTurnEdited<State extends Conversation>(
  conversation: State,
  turn: number,
  content: string,
): { conversation: State; laterAnswers: Record<string, string> } {
  const { history, turnMissingFields, turnHints } = conversation;
  const places = history.flatMap(({ role }, place) => (role === 'user' ? [place] : []));
  const laterAnswers: Record<string, string> = {};
  for (const [index, place] of places.entries()) {
    const field = turnMissingFields[index];
    if (index > turn && field) laterAnswers[field] = history[place]?.content ?? '';
  }
  const isThere = turn < places.length;
  const earlier: State = isThere
    ? {
        ...conversation,
        ...NOTHING_OPEN,
        history: history.slice(0, places[turn]),
        turnMissingFields: turnMissingFields.slice(0, turn),
        turnHints: turnHints.slice(0, turn),
        currentMissingField: turnMissingFields[turn] ?? null,
        currentHint: turnHints[turn] ?? null,
      }
    : conversation;
  return { conversation: withUserMessage(earlier, content), laterAnswers };
}

/** The service still owes an answer. */
export const endsWithUser = ({ history }: Pick<Conversation, 'history'>): boolean => history.at(-1)?.role === 'user';

interface Turn {
  /** Missing for the wish with which it began. */
  question?: string;
  hint: string | null;
  field: string | null;
  answer: string;
}

/** What the user has said so far, each with the question before it. */
export function turnsOf({ history, turnMissingFields, turnHints }: Conversation): Turn[] {
  const questions = history.filter(({ role }) => role === 'assistant');
  return history
    .filter(({ role }) => role === 'user')
    .map(({ content }, index) => ({
      question: index > 0 ? questions[index - 1]?.content : undefined,
      hint: turnHints[index] ?? null,
      field: turnMissingFields[index] ?? null,
      answer: content,
    }));
}
