import { zodResolver } from '@hookform/resolvers/zod';
import { Stack, Typography } from '@mui/material';
import { useEffect, useState } from 'react';
import { useForm } from 'react-hook-form';
import { useNavigate } from 'react-router';
import type { z } from 'zod';
import { useText } from '../locales/use-text';
import { forgotPasswordRules } from './account-rules';
import { AuthWrapper } from './auth-wrapper';
import { Form, FormField, SubmitButton, SubmitError } from './form';
import { PageTitle } from './page-title';
import { useAuth } from './use-auth';

export default function ForgotPasswordPage() {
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
    if (!isSent) return;
    const timer = setTimeout(() => navigate('/check-mail', { replace: true }), 1500);
    return () => clearTimeout(timer);
  }, [isSent, navigate]);

  async function sendMail({ email }: z.output<typeof forgotPasswordRules>) {
    await resetPassword(email);
    setSent(true);
  }

  return (
    <AuthWrapper>
      <PageTitle title={text('Forgot Password')} link={{ to: '/login', label: text('Back to Login') }} />
      <Form form={form} onSubmit={sendMail}>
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
