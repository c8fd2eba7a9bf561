/*
 * Replaces the password of the signed-in user, then signs out and opens the login page with a
 * message. The steps run strictly one after another, and a rejection stops the rest. Rejections
 * are worded by describeFailure, which looks in FAILURES first.
 */
import { zodResolver } from '@hookform/resolvers/zod';
import Stack from '@mui/material/Stack';
import Typography from '@mui/material/Typography';
import { useForm } from 'react-hook-form';
import { useNavigate } from 'react-router';
import type { z } from 'zod';
import { MainCard } from '../../kit/cards/main-card';
import { Form, PasswordField, recheck, SubmitButton, SubmitError } from '../../kit/fields/form';
import type { MessageKey } from '../../locales/locale';
import { useText } from '../../locales/use-text';
import { accounts } from '../accounts';
import { errorCode, errorForLog, getAuthErrorMessage } from '../auth-errors';
import { useAuth } from '../use-auth';
import { changePasswordRules } from './credential-rules';
import { PasswordStrengthMeter } from './password-strength-meter';

const FAILURES: Record<string, MessageKey> = {
  'auth/wrong-password': 'Incorrect current password',
  'auth/weak-password': 'Password is too weak',
  'auth/requires-recent-login': 'Please log out and log back in before changing your password',
};

export function ChangePasswordForm() {
  const { logout } = useAuth();
  const navigate = useNavigate();
  const text = useText();
  const form = useForm({
    resolver: zodResolver(changePasswordRules),
    defaultValues: { currentPassword: '', newPassword: '', confirmPassword: '' },
    mode: 'onTouched',
  });

  async function changePassword({ currentPassword, newPassword }: z.output<typeof changePasswordRules>) {
    // If this rejects, for instance over a wrong current password, the user stays signed in and on
    // this page.
    await (await accounts).changePassword(currentPassword, newPassword);
    await logout();
    // Comes after logout because AuthLayoutGuard moves a signed-in user on from /login. The
    // message travels in the navigation state and not in the address.
    navigate('/login', { state: { message: 'Password updated. Please log in with your new password.' } });
  }

  // Logs the error through errorForLog and picks the words to show. 'auth/weak-password' is found
  // in FAILURES, and an unlisted code gets the general wording.
  function describeFailure(error: unknown): string {
    console.error('Password change failed:', errorForLog(error));
    return FAILURES[errorCode(error)] ?? getAuthErrorMessage(error);
  }

  // Some rules span two fields but report on one. A change of the current password can make the
  // new one valid or invalid, so newPassword is rechecked, and a change of the new one rechecks
  // confirmPassword. Without this an error could stay after its cause is gone. form.watch renders
  // the form again as the new password is typed, which keeps the strength meter in step.
  return (
    <MainCard title={text('change-password')}>
      <Form form={form} onSubmit={changePassword} describeError={describeFailure}>
        <Stack spacing={2}>
          <SubmitError />
          <PasswordField
            name="currentPassword"
            label={text('Current Password')}
            placeholder={text('Enter your current password')}
            autoComplete="current-password"
            onChange={() => recheck(form, 'newPassword')}
          />
          <PasswordField
            name="newPassword"
            label={text('New Password')}
            placeholder={text('Enter your new password')}
            autoComplete="new-password"
            onChange={() => recheck(form, 'confirmPassword')}
          />
          <PasswordStrengthMeter password={form.watch('newPassword')} />
          <PasswordField
            name="confirmPassword"
            label={text('Confirm New Password')}
            placeholder={text('Confirm your new password')}
            autoComplete="new-password"
          />
          <SubmitButton>{text('Update Password')}</SubmitButton>
          <Typography variant="caption" color="textSecondary">
            {text(
              'After updating your password, you will be automatically logged out and redirected to the login page.',
            )}
          </Typography>
        </Stack>
      </Form>
    </MainCard>
  );
}
