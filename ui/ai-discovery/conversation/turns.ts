import type { Conversation } from './conversation';

export interface Turn {
  /** None for the wish with which it began. */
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
