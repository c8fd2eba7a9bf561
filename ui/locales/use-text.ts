import { useCallback } from 'react';
import { useIntl } from 'react-intl';
import type { MessageKey } from './locale';

/** The texts of the window's language: `text('my-music')`, or with values for the places in braces. */
export function useText() {
  const { formatMessage } = useIntl();
  return useCallback(
    (key: MessageKey, values?: Record<string, string | number>) => formatMessage({ id: key }, values),
    [formatMessage],
  );
}

/** For what is no component, and is handed the texts by one. */
export type Text = ReturnType<typeof useText>;

/** A text that is still to be put into words: `text(...wording)`. */
export type Wording = Parameters<Text>;
