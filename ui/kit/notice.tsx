import CloseRounded from '@mui/icons-material/CloseRounded';
import IconButton from '@mui/material/IconButton';
import { closeSnackbar, enqueueSnackbar, type OptionsObject, type SnackbarKey } from 'notistack';
import { useText } from '../locales/use-text';

type Severity = 'success' | 'info' | 'warning' | 'error';

/** Tells the user something for a few seconds, or until the notice is closed. */
export function showNotice(message: string, variant: Severity, options?: OptionsObject): void {
  enqueueSnackbar(message, {
    variant,
    autoHideDuration: 6000,
    action: (notice) => <CloseButton notice={notice} />,
    ...options,
  });
}

function CloseButton({ notice }: { notice: SnackbarKey }) {
  const text = useText();
  return (
    <IconButton size="small" color="inherit" aria-label={text('close')} onClick={() => closeSnackbar(notice)}>
      <CloseRounded fontSize="inherit" />
    </IconButton>
  );
}
