import { useCallback } from 'react';
import { useIntl } from 'react-intl';

/** Rules and failures carry their English words, which are also their key. What no table holds is shown as it stands. */
export function useMessage() {
  const { messages } = useIntl();
  return useCallback(
    (words: string | null | undefined) => words && ((messages as Record<string, string>)[words] ?? words),
    [messages],
  );
}
