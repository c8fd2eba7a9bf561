/*
 * Changes the account's password, with the requirements ticked off beside the fields. Submitted
 * values pass tabPasswordRules, then changePassword sends the old and new password to the accounts
 * service and ends in a notice or in an error on the old password field. Typing a new password
 * calls recheck for the confirm field, because the two are entered separately and either can
 * change last. form.watch re-renders on each keystroke, which keeps the requirement list current
 * before anything is submitted.
 */
import { zodResolver } from '@hookform/resolvers/zod';
import Button from '@mui/material/Button';
import Grid from '@mui/material/Grid';
import Stack from '@mui/material/Stack';
import Typography from '@mui/material/Typography';
import { useForm } from 'react-hook-form';
import type { z } from 'zod';
import { MainCard } from '../../kit/cards/main-card';
import { Form, PasswordField, recheck, SubmitButton } from '../../kit/fields/form';
import type { MessageKey } from '../../locales/locale';
import { useText } from '../../locales/use-text';
import { accounts } from '../accounts';
import { errorCode, errorForLog, getAuthErrorMessage } from '../auth-errors';
import { NEW_PASSWORD } from '../new-password';
import { useNotice } from '../use-notice';
import { tabPasswordRules } from './credential-rules';
import { type Requirement, RequirementList } from './requirement-list';

/**
 * Upper and lower case stand on separate lines here, so each is ticked by itself.
 */
const REQUIREMENTS: Requirement[] = [
  { label: 'At least 8 characters', patterns: [NEW_PASSWORD.length] },
  { label: 'At least 1 lower letter (a-z)', patterns: [NEW_PASSWORD.lowercase] },
  { label: 'At least 1 uppercase letter (A-Z)', patterns: [NEW_PASSWORD.uppercase] },
  { label: 'At least 1 number (0-9)', patterns: [NEW_PASSWORD.digit] },
  { label: 'At least 1 special character', patterns: [NEW_PASSWORD.special] },
];

/**
 * Error codes with a message of their own. A code not listed gets the general message in
 * changePassword.
 */
const FAILURES: Record<string, MessageKey> = {
  'auth/wrong-password': 'Old password is incorrect.',
  'auth/weak-password': 'New password is too weak.',
  'auth/requires-recent-login': 'Please log out and log in again before changing your password.',
};

export default function TabPassword() {
  const notify = useNotice('bottom');
  const text = useText();
  // Validation starts once a field has been left and then follows each change. The empty defaults
  // are also what reset returns to, from the cancel button as well as after success.
  const form = useForm({
    resolver: zodResolver(tabPasswordRules),
    defaultValues: { old: '', password: '', confirm: '' },
    mode: 'onTouched',
  });

  async function changePassword({ old, password }: z.output<typeof tabPasswordRules>) {
    try {
      // accounts is a promise, so it is awaited before its method can be called. Both waits are
      // inside the try, so a failure of either is reported below.
      await (await accounts).changePassword(old, password);
      notify('Password changed successfully.', 'success');
      // Reached only on success: it clears the passwords from the fields, while a failed attempt
      // leaves them there for correction.
      form.reset();
    } catch (error) {
      console.error('Password change error:', errorForLog(error));
      const failure = FAILURES[errorCode(error)] ?? 'Failed to change password. Please try again.';
      // A wrong old password is tied to its field, which takes the focus, as that is where it can
      // be put right. Other failures appear as a notice.
      if (errorCode(error) === 'auth/wrong-password') form.setError('old', { message: failure }, { shouldFocus: true });
      else notify(failure, 'error');
    }
  }

  return (
    <MainCard title={text('change-password')}>
      <Form form={form} onSubmit={changePassword} describeError={getAuthErrorMessage}>
        <Grid container spacing={3}>
          <Grid size={{ xs: 12, sm: 6 }}>
            <Stack spacing={2}>
              <PasswordField
                name="old"
                label={text('Old Password')}
                placeholder={text('Enter Old Password')}
                autoComplete="current-password"
              />
              <PasswordField
                name="password"
                label={text('New Password')}
                placeholder={text('Enter New Password')}
                autoComplete="new-password"
                onChange={() => recheck(form, 'confirm')}
              />
              <PasswordField
                name="confirm"
                label={text('Confirm Password')}
                placeholder={text('Enter Confirm Password')}
                autoComplete="new-password"
              />
            </Stack>
          </Grid>
          <Grid size={{ xs: 12, sm: 6 }}>
            <Typography variant="h5" component="h2" sx={{ mb: 1 }}>
              {text('New Password Must Contain:')}
            </Typography>
            <RequirementList requirements={REQUIREMENTS} password={form.watch('password')} />
          </Grid>
          <Grid size={12}>
            <Stack direction="row" spacing={2}>
              <SubmitButton fullWidth={false} size="medium">
                {form.formState.isSubmitting ? text('Changing...') : text('change-password')}
              </SubmitButton>
              <Button variant="outlined" color="secondary" onClick={() => form.reset()}>
                {text('cancel')}
              </Button>
            </Stack>
          </Grid>
        </Grid>
      </Form>
    </MainCard>
  );
}
