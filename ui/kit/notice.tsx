import CloseRounded from '@mui/icons-material/CloseRounded';
import IconButton from '@mui/material/IconButton';
import { closeSnackbar, enqueueSnackbar, type OptionsObject, type SnackbarKey } from 'notistack';
import type { ReactNode } from 'react';
import { useText } from '../locales/use-text';

type Severity = 'success' | 'info' | 'warning' | 'error';

/** So many notices are shown at once. Each further one would push out the first, so it waits. */
export const MOST_NOTICES = 3;

/** For the answers of a screen's own tools: in the lower right corner, and gone a little sooner. */
export const TOOL_NOTICE: OptionsObject = {
  autoHideDuration: 4000,
  anchorOrigin: { vertical: 'bottom', horizontal: 'right' },
};

/** For what is told beside a record pool's site: a notice stays while the user is in another window, which the site's is. */
export const BESIDE_A_SITE: OptionsObject = { disableWindowBlurListener: true };

const waiting: (() => void)[] = [];
let shown = 0;
let lastAnswer: { message: string; notice: SnackbarKey } | undefined;

/** Tells the user something for a few seconds, or until the notice is closed. */
export function showNotice(message: ReactNode, variant: Severity, options?: OptionsObject): void {
  const show = () => {
    shown += 1;
    enqueueSnackbar(message, {
      variant,
      autoHideDuration: 6000,
      action: (notice) => <CloseButton notice={notice} />,
      ...options,
      onExited: () => {
        shown -= 1;
        waiting.shift()?.();
      },
    });
  };
  if (shown < MOST_NOTICES) show();
  else waiting.push(show);
}

/** Says that a step of the user is done. Of many quick steps only the last one is told: each takes the place of the other. */
export function showAnswer(message: string): void {
  if (lastAnswer) closeSnackbar(lastAnswer.notice);
  const notice = enqueueSnackbar(message, {
    variant: 'success',
    autoHideDuration: 4000,
    action: (notice) => <CloseButton notice={notice} />,
  });
  lastAnswer = { message, notice };
}

/** For an answer that has turned out to be wrong, before a notice says so. */
export function takeBackAnswer(message: string): void {
  if (lastAnswer?.message === message) closeSnackbar(lastAnswer.notice);
}

function CloseButton({ notice }: { notice: SnackbarKey }) {
  const text = useText();
  return (
    <IconButton size="small" color="inherit" aria-label={text('close')} onClick={() => closeSnackbar(notice)}>
      <CloseRounded fontSize="inherit" />
    </IconButton>
  );
}
