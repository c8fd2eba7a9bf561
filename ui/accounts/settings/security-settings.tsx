/*
 * Builds the security settings from a column of cards. The email and password cards appear only
 * when the user's providers include "password", whatever its place in the list, because they deal
 * with an account that signs in by email and password. Without a user they stay hidden too, while
 * the remaining cards do not depend on the user.
 */
import Stack from '@mui/material/Stack';
import Typography from '@mui/material/Typography';
import { MainCard } from '../../kit/cards/main-card';
import { useText } from '../../locales/use-text';
import { useAuth } from '../use-auth';
import { ChangeEmailForm } from './change-email-form';
import { ChangePasswordForm } from './change-password-form';
import { EmailVerificationStatus } from './email-verification-status';

export default function SecuritySettings() {
  const { user } = useAuth();
  const text = useText();
  return (
    <Stack spacing={3} sx={{ maxWidth: 720 }}>
      {user?.providers.includes('password') && (
        <>
          <EmailVerificationStatus />
          <ChangeEmailForm />
          <ChangePasswordForm />
        </>
      )}
      <MainCard title={text('Login History')}>
        <Typography color="textSecondary">
          {text('Login history will be available once backend API is implemented.')}
        </Typography>
      </MainCard>
      <MainCard title={text('Active Sessions')}>
        <Typography color="textSecondary">
          {text('Active sessions management will be available once backend API is implemented.')}
        </Typography>
      </MainCard>
    </Stack>
  );
}
