import Close from '@mui/icons-material/Close';
import { IconButton } from '@mui/material';
import { closeSnackbar, enqueueSnackbar } from 'notistack';
import { useCallback } from 'react';
import { HEADER_HEIGHT } from '../config/layout-sizes';
import { useText } from '../locales/use-text';
import { useMessage } from './use-message';

/** Shows a notice on the right for five seconds, or until it is closed. */
export function useNotice(vertical: 'top' | 'bottom') {
  const text = useText();
  const message = useMessage();
  return useCallback(
    (words: string, variant: 'success' | 'info' | 'error') =>
      enqueueSnackbar(message(words), {
        variant,
        autoHideDuration: 5000,
        anchorOrigin: { vertical, horizontal: 'right' },
        // Below the header, whose controls stay within reach.
        style: { marginTop: vertical === 'top' ? HEADER_HEIGHT : 0 },
        action: (key) => (
          <IconButton size="small" color="inherit" aria-label={text('close')} onClick={() => closeSnackbar(key)}>
            <Close fontSize="small" />
          </IconButton>
        ),
      }),
    [vertical, text, message],
  );
}
