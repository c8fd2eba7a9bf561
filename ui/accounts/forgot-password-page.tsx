/*
 * Lets the user ask for a mail that resets the password, or explains why none can come. Which of
 * the two components becomes the page is settled once, when the module loads. The form's path is
 * check, request, a short pause with the form still in view, then the page that tells the user to
 * look at the mail.
 */
import { zodResolver } from '@hookform/resolvers/zod';
import Button from '@mui/material/Button';
import Stack from '@mui/material/Stack';
import Typography from '@mui/material/Typography';
import { useEffect, useState } from 'react';
import { useForm } from 'react-hook-form';
import { Link, useNavigate } from 'react-router';
import type { z } from 'zod';
import { Form, FormField, SubmitButton, SubmitError } from '../kit/fields/form';
import { useText } from '../locales/use-text';
import { forgotPasswordRules } from './account-rules';
import { isHosted } from './accounts';
import { getAuthErrorMessage } from './auth-errors';
import { AuthWrapper } from './auth-wrapper';
import { PageTitle } from './page-title';
import { useAuth } from './use-auth';

/** Only the hosted service sends mail. */
export default isHosted ? MailForm : NoMail;

/**
 * Sends no request and has no form. Its one way forward is a new account.
 */
function NoMail() {
  const text = useText();
  return (
    <AuthWrapper>
      <PageTitle title={text('Forgot Password')} link={{ to: '/login', label: text('Back to Login') }} />
      <Stack spacing={3}>
        <Typography>
          {text(
            'Your account is kept on this computer, from which no email can be sent. You can create a new account: your music library stays as it is.',
          )}
        </Typography>
        <Button component={Link} to="/register" fullWidth size="large" variant="contained">
          {text('Create Account')}
        </Button>
      </Stack>
    </AuthWrapper>
  );
}

/**
 * A successful request sets isSent, and the effect that watches it does the navigation. Keeping
 * the two apart lets the pause be cancelled.
 */
function MailForm() {
  const { resetPassword, clearError } = useAuth();
  const [isSent, setSent] = useState(false);
  const navigate = useNavigate();
  const text = useText();
  const form = useForm({
    resolver: zodResolver(forgotPasswordRules),
    defaultValues: { email: '' },
    mode: 'onTouched',
  });
  // The sign-in page must not open with what went wrong here.
  useEffect(() => clearError, [clearError]);

  useEffect(() => {
    // The effect also runs on the first render, when nothing has been sent yet.
    if (!isSent) return;
    // Replacing the history entry means that Back from the next page does not return to a form
    // already sent.
    const timer = setTimeout(() => navigate('/check-mail', { replace: true }), 1500);
    // If the user leaves within the 1.5 seconds, the timer goes too; otherwise it would pull them
    // away from the page they chose.
    return () => clearTimeout(timer);
  }, [isSent, navigate]);

  async function sendMail({ email }: z.output<typeof forgotPasswordRules>) {
    // A rejection leaves this function before isSent is set, so the page stays put, and it goes on
    // to Form, which was given the wording of such errors.
    await resetPassword(email);
    setSent(true);
  }

  return (
    <AuthWrapper>
      <PageTitle title={text('Forgot Password')} link={{ to: '/login', label: text('Back to Login') }} />
      <Form form={form} onSubmit={sendMail} describeError={getAuthErrorMessage}>
        <Stack spacing={3}>
          <FormField
            name="email"
            type="email"
            label={text('Email Address')}
            placeholder={text('Enter email address')}
            autoComplete="username"
            autoFocus
          />
          <SubmitError />
          <Typography variant="caption">{text('Do not forgot to check SPAM box.')}</Typography>
          <SubmitButton>{text('Send Password Reset Email')}</SubmitButton>
        </Stack>
      </Form>
    </AuthWrapper>
  );
}
