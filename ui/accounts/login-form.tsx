/*
 * Signs the user in with email and password and, where accounts are hosted, offers Google beside
 * it. Two sources of messages meet here: the form's own checks appear at the fields, while a
 * refused sign-in comes from the shared auth state and appears in a notice above them. That notice
 * takes the place of any success message brought along by the previous page. The shared loading
 * state locks the fields and words the button during either kind of sign-in.
 */
import { zodResolver } from '@hookform/resolvers/zod';
import Alert from '@mui/material/Alert';
import Box from '@mui/material/Box';
import Checkbox from '@mui/material/Checkbox';
import Divider from '@mui/material/Divider';
import FormControlLabel from '@mui/material/FormControlLabel';
import Link from '@mui/material/Link';
import Stack from '@mui/material/Stack';
import { AnimatePresence, motion } from 'motion/react';
import { useState } from 'react';
import { useForm } from 'react-hook-form';
import { Link as RouterLink, useLocation } from 'react-router';
import type { z } from 'zod';
import { Form, FormField, PasswordField, SubmitButton } from '../kit/fields/form';
import { useMessage } from '../locales/use-message';
import { useText } from '../locales/use-text';
import { signInRules } from './account-rules';
import { isHosted } from './accounts';
import { getAuthErrorMessage } from './auth-errors';
import { FirebaseSocial } from './firebase-social';
import { useAuth } from './use-auth';

/**
 * Used for both entering and leaving, so the notice unfolds from nothing and folds back the same
 * way.
 */
const CLOSED = { height: 0, opacity: 0 };

export function LoginForm() {
  const { firebaseEmailPasswordSignIn, loading, error, clearError, user } = useAuth();
  // The user's earlier choice is just the starting value; a user who arrives later does not move
  // the checkbox.
  const [rememberMe, setRememberMe] = useState(user?.rememberMe ?? false);
  const [hasCapsLock, setCapsLock] = useState(false);
  const text = useText();
  const message = useMessage();
  // A page that leads here can pass a message in the navigation state. On a plain visit that state
  // is null.
  const notice = (useLocation().state as { message?: string } | null)?.message;
  // Checks run on submit and at no other time, even after a failed try. Typing therefore does not
  // renew a message, and forget has to remove it.
  const form = useForm({
    resolver: zodResolver(signInRules),
    defaultValues: { email: '', password: '' },
    mode: 'onSubmit',
    reValidateMode: 'onSubmit',
  });
  // Both parts are needed: isSubmitting covers this form from its checks to the end of signIn, and
  // loading also covers Google, which the form knows nothing about.
  const isBusy = form.formState.isSubmitting || loading !== false;

  async function signIn({ email, password }: z.output<typeof signInRules>) {
    // Folds away the refusal of the last try while the new one is under way.
    clearError();
    try {
      // The rejection is caught here, so Form does not hear of it and the failure is shown once,
      // in the notice. The checkbox travels apart from the form's values, because it is kept in
      // state of its own.
      await firebaseEmailPasswordSignIn(email, password, rememberMe);
    } catch {
      // What went wrong stands in the notice above the form.
    }
  }

  /** As soon as the user types again, the messages of the last try go. */
  function forget(field: 'email' | 'password') {
    // Clears one field and leaves the other: if both were left blank, typing an email address
    // removes its message while the one at the password stays.
    form.clearErrors(field);
    // The refusal concerns the pair of values, so a change to either makes it out of date. Without
    // an error there is no need to touch the shared state.
    if (error) clearError();
  }

  return (
    <Form form={form} onSubmit={signIn} describeError={getAuthErrorMessage}>
      {notice && !error && (
        <Alert severity="success" sx={{ mb: 2 }}>
          {message(notice)}
        </Alert>
      )}
      <AnimatePresence initial={false}>
        {error && (
          <motion.div
            initial={CLOSED}
            animate={{ height: 'auto', opacity: 1 }}
            exit={CLOSED}
            transition={{ duration: 0.3 }}
            style={{ overflow: 'hidden' }}
          >
            <Alert severity="error" onClose={clearError} sx={{ mb: 2 }}>
              {message(error)}
            </Alert>
          </motion.div>
        )}
      </AnimatePresence>
      {isHosted && <FirebaseSocial />}
      <Stack
        spacing={3}
        sx={{
          transition: 'opacity 0.2s',
          ...(loading === 'google' && { opacity: 0.3, pointerEvents: 'none' }),
        }}
      >
        {isHosted && <Divider sx={{ pt: 2 }}>{text('or with email')}</Divider>}
        <FormField
          name="email"
          type="email"
          label={text('Email Address')}
          placeholder={text('Enter email address')}
          autoComplete="username"
          autoFocus
          readOnly={isBusy}
          onChange={() => forget('email')}
        />
        <PasswordField
          name="password"
          label={text('Password')}
          placeholder={text('Enter password')}
          autoComplete="current-password"
          readOnly={isBusy}
          color={hasCapsLock ? 'warning' : undefined}
          hint={hasCapsLock && text('Caps lock is currently enabled')}
          onChange={() => forget('password')}
          onKeyDown={(event) => setCapsLock(event.getModifierState('CapsLock'))}
          onBlur={() => setCapsLock(false)}
        />
        <Stack direction="row" sx={{ justifyContent: 'space-between', alignItems: 'center' }}>
          <FormControlLabel
            label={text('Remember me')}
            disabled={isBusy}
            control={<Checkbox checked={rememberMe} onChange={(_event, checked) => setRememberMe(checked)} />}
          />
          <Link component={RouterLink} to="/forgot-password" variant="h6">
            {text('Forgot Password?')}
          </Link>
        </Stack>
        <Box>
          <SubmitButton disabled={loading !== false}>
            {!isBusy && text('Sign In')}
            {isBusy && text(loading === 'google' ? 'Signing in with Google' : 'Signing in...')}
          </SubmitButton>
        </Box>
      </Stack>
    </Form>
  );
}
