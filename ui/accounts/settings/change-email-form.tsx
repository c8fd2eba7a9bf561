/*
 * Changes the e-mail address of the signed-in user after asking for the current password. The
 * account service answers with a state, which picks the success message from OUTCOMES, while a
 * rejection is worded by describeFailure. The user is refreshed at the end, and the next render
 * builds its rules from the address found there.
 */
import { zodResolver } from '@hookform/resolvers/zod';
import MailOutlined from '@mui/icons-material/MailOutlined';
import Alert from '@mui/material/Alert';
import Stack from '@mui/material/Stack';
import { useEffect, useState } from 'react';
import { useForm } from 'react-hook-form';
import type { z } from 'zod';
import { MainCard } from '../../kit/cards/main-card';
import { Form, FormField, SubmitButton, SubmitError } from '../../kit/fields/form';
import type { MessageKey } from '../../locales/locale';
import { useText } from '../../locales/use-text';
import type { EmailChangeState } from '../account-service';
import { accounts } from '../accounts';
import { errorCode, errorForLog, getAuthErrorMessage } from '../auth-errors';
import { useAuth } from '../use-auth';
import { changeEmailRules } from './credential-rules';

const OUTCOMES = {
  changed: 'Email updated.',
  'to-be-verified': 'Email updated. Please verify your new email address.',
  'waiting-for-link': 'We have sent a link to your new address. Open it to complete the change.',
} as const;

/**
 * Looked up by error code. A code that is absent here, such as 'auth/too-many-requests', falls
 * through to getAuthErrorMessage.
 */
const FAILURES: Record<string, MessageKey> = {
  'auth/wrong-password': 'Incorrect password',
  'auth/email-already-in-use': 'This email is already in use',
  'auth/invalid-email': 'Invalid email format',
  'auth/requires-recent-login': 'Please log out and log back in before changing your email',
};

export function ChangeEmailForm() {
  const { user, refreshUser } = useAuth();
  const [outcome, setOutcome] = useState<EmailChangeState>();
  const text = useText();
  // Built on each render, because the new address is compared with the one the user has at that
  // time.
  const rules = changeEmailRules(user?.email ?? '');
  const form = useForm({
    resolver: zodResolver(rules),
    defaultValues: { newEmail: '', currentPassword: '' },
    mode: 'onTouched',
  });

  // Takes the success message away after five seconds. The cleanup stops the timer when the
  // outcome changes or the form unmounts.
  useEffect(() => {
    if (!outcome) return;
    const timer = setTimeout(() => setOutcome(undefined), 5000);
    return () => clearTimeout(timer);
  }, [outcome]);

  async function changeEmail({ newEmail, currentPassword }: z.output<typeof rules>) {
    // Removes the message of an earlier change. It also lets the same outcome count as new:
    // 'changed' set over 'changed' would not run the effect again, and the message would vanish on
    // the old timer.
    setOutcome(undefined);
    const state = await (await accounts).changeEmail(currentPassword, newEmail);
    // Reached when the service has accepted the change. After a rejection the entries stay in
    // place and can be corrected.
    form.reset();
    setOutcome(state);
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
          {outcome && <Alert severity="success">{text(OUTCOMES[outcome])}</Alert>}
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
