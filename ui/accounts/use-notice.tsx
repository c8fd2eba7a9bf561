import { useCallback } from 'react';
import { HEADER_HEIGHT } from '../config/layout-sizes';
import { showNotice } from '../kit/notice';
import { useMessage } from '../locales/use-message';

/** The notices of the account screens stand on the right for five seconds. */
export function useNotice(vertical: 'top' | 'bottom') {
  return useCallback(
    (words: string, variant: 'success' | 'info' | 'error') =>
      showNotice(<Words words={words} />, variant, {
        autoHideDuration: 5000,
        anchorOrigin: { vertical, horizontal: 'right' },
        // Below the header, whose controls stay within reach.
        style: { marginTop: vertical === 'top' ? HEADER_HEIGHT : 0 },
      }),
    [vertical],
  );
}

/** Follows the window's language, which the very step that is told of may have changed. */
function Words({ words }: { words: string }) {
  return useMessage()(words);
}
