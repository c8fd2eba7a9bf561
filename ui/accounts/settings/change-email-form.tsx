import { zodResolver } from '@hookform/resolvers/zod';
import MailOutlined from '@mui/icons-material/MailOutlined';
import { Alert, Stack } from '@mui/material';
import { useEffect, useState } from 'react';
import { useForm } from 'react-hook-form';
import type { z } from 'zod';
import { MainCard } from '../../kit/main-card';
import { useText } from '../../locales/use-text';
import { accounts, isHosted } from '../accounts';
import { errorCode, errorForLog, getAuthErrorMessage } from '../auth-errors';
import { Form, FormField, SubmitButton, SubmitError } from '../form';
import { useAuth } from '../use-auth';
import { changeEmailRules } from './credential-rules';

const FAILURES: Record<string, string> = {
  'auth/wrong-password': 'Incorrect password',
  'auth/email-already-in-use': 'This email is already in use',
  'auth/invalid-email': 'Invalid email format',
  'auth/requires-recent-login': 'Please log out and log back in before changing your email',
};

export function ChangeEmailForm() {
  const { user, refreshUser } = useAuth();
  const [isDone, setDone] = useState(false);
  const text = useText();
  const rules = changeEmailRules(user?.email ?? '');
  const form = useForm({
    resolver: zodResolver(rules),
    defaultValues: { newEmail: '', currentPassword: '' },
    mode: 'onTouched',
  });

  useEffect(() => {
    if (!isDone) return;
    const timer = setTimeout(() => setDone(false), 5000);
    return () => clearTimeout(timer);
  }, [isDone]);

  async function changeEmail({ newEmail, currentPassword }: z.output<typeof rules>) {
    setDone(false);
    const service = await accounts;
    await service.changeEmail(currentPassword, newEmail);
    await service.sendVerification();
    form.reset();
    setDone(true);
    await refreshUser();
  }

  function describeFailure(error: unknown): string {
    console.error('Email change failed:', errorForLog(error));
    return FAILURES[errorCode(error)] ?? getAuthErrorMessage(error);
  }

  return (
    <MainCard title={text('Change Email')} secondary={<MailOutlined color="action" />}>
      <Form form={form} onSubmit={changeEmail} describeError={describeFailure}>
        <Stack spacing={2}>
          {isDone && (
            <Alert severity="success">
              {isHosted ? text('Email updated. Please verify your new email address.') : text('Email updated.')}
            </Alert>
          )}
          <SubmitError />
          <FormField
            name="newEmail"
            type="email"
            label={text('New Email')}
            placeholder="new.address@example.com"
            autoComplete="off"
          />
          <FormField
            name="currentPassword"
            type="password"
            label={text('Current Password')}
            placeholder={text('Verify with your password')}
            autoComplete="current-password"
          />
          <SubmitButton>{text('Update Email')}</SubmitButton>
        </Stack>
      </Form>
    </MainCard>
  );
}
