import Alert from '@mui/material/Alert';
import Typography from '@mui/material/Typography';
import { explainFailure } from '../../locales/explain-failure';
import { useText } from '../../locales/use-text';
import { TryAgain } from './try-again';

interface ReadFailureProps {
  /** What could not be read, in the user's words. */
  message: string;
  /** The error's own words stand below, unless the message holds them. */
  error?: Error;
  onRetry: () => unknown;
  retryLabel?: string;
}

/** Stands where a screen could not read what it shows: an empty list would be taken for the truth. */
export function ReadFailure({ message, error, onRetry, retryLabel }: ReadFailureProps) {
  const text = useText();
  return (
    <Alert
      severity="error"
      action={<TryAgain onClick={onRetry} label={retryLabel} />}
      sx={{ flexShrink: 0, marginBottom: 1.5, textAlign: 'start' }}
    >
      {message}
      {error && (
        <Typography variant="caption" component="p" sx={{ overflowWrap: 'anywhere' }}>
          {explainFailure(error, text)}
        </Typography>
      )}
    </Alert>
  );
}
