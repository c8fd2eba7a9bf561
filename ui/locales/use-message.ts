import { useCallback } from 'react';
import { useIntl } from 'react-intl';
import type { MessageKey } from './locale';

/** Names the text of a form's rule. Rules are written where no language is known: the window looks the text up. */
export const ruleText = (key: MessageKey): string => key;

/** Says what a rule or a failure names by its key. What was told in words already stands as it is. */
export function useMessage() {
  const { messages } = useIntl();
  return useCallback(
    (words: string | null | undefined) => words && ((messages as Record<string, string>)[words] ?? words),
    [messages],
  );
}
