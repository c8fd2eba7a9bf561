/*
 * Offers one button that starts the Google sign-in and, if that fails, a note below it that
 * suggests the email form. The shared loading state shapes the button: it is filled while Google
 * is at work, faded while another sign-in runs, and deaf to the pointer during either. The failure
 * is kept here, in local state.
 */
import Google from '@mui/icons-material/Google';
import Button from '@mui/material/Button';
import FormHelperText from '@mui/material/FormHelperText';
import Stack from '@mui/material/Stack';
import Tooltip from '@mui/material/Tooltip';
import { useState } from 'react';
import { useText } from '../locales/use-text';
import { useAuth } from './use-auth';

/** Signs in through Google's own window. */
export function FirebaseSocial() {
  const { firebaseGoogleSignIn, loading } = useAuth();
  const [hasFailed, setFailed] = useState(false);
  const text = useText();

  async function signIn() {
    // Takes away the note of an earlier try before the new one starts, so that it can't be read as
    // the new result.
    setFailed(false);
    try {
      await firebaseGoogleSignIn();
    } catch {
      // The auth service has logged the cause. Google may have refused its window, or the user has closed it.
      setFailed(true);
    }
  }

  return (
    <Stack sx={{ alignItems: 'center' }}>
      <Tooltip title={text('Sign in with google')}>
        <Button
          fullWidth
          size="large"
          variant={loading === 'google' ? 'contained' : 'outlined'}
          color="secondary"
          onClick={signIn}
          sx={{ pointerEvents: loading ? 'none' : 'auto', opacity: loading && loading !== 'google' ? 0.5 : 1 }}
        >
          <Google titleAccess="Google" sx={{ fontSize: 20 }} />
        </Button>
      </Tooltip>
      {hasFailed && (
        <FormHelperText role="status">
          {text('Google sign-in was not completed in this window. You can use your email address instead.')}
        </FormHelperText>
      )}
    </Stack>
  );
}
