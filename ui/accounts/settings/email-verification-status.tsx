import CheckCircleOutlined from '@mui/icons-material/CheckCircleOutlined';
import MailOutlined from '@mui/icons-material/MailOutlined';
import WarningAmber from '@mui/icons-material/WarningAmber';
import { Button, Chip, CircularProgress, Stack, Typography } from '@mui/material';
import { MainCard } from '../../kit/main-card';
import { useText } from '../../locales/use-text';
import { useAuth } from '../use-auth';
import { useNotice } from '../use-notice';
import { useResendVerification } from '../use-resend-verification';

export function EmailVerificationStatus() {
  const { user } = useAuth();
  const notify = useNotice('top');
  const text = useText();
  const { resend, isSending, secondsLeft } = useResendVerification((failure) =>
    failure
      ? notify(failure, 'error')
      : notify(text('Verification email sent to {email}', { email: user?.email ?? '' }), 'success'),
  );

  return (
    <MainCard title={text('Email Verification Status')} secondary={<MailOutlined color="action" />}>
      <Stack spacing={2} sx={{ alignItems: 'flex-start' }}>
        <Stack direction="row" spacing={2} sx={{ alignItems: 'center' }}>
          <Typography>{user?.email}</Typography>
          {user?.emailVerified ? (
            <Chip size="small" color="success" icon={<CheckCircleOutlined />} label={text('Verified')} />
          ) : (
            <Chip size="small" color="warning" icon={<WarningAmber />} label={text('Unverified')} />
          )}
        </Stack>
        {!user?.emailVerified && (
          <Button
            variant="outlined"
            disabled={isSending || secondsLeft > 0}
            startIcon={isSending ? <CircularProgress size={20} color="inherit" /> : <MailOutlined />}
            onClick={resend}
          >
            {secondsLeft > 0
              ? text('Resend in {seconds}s', { seconds: secondsLeft })
              : text('Resend Verification Email')}
          </Button>
        )}
      </Stack>
    </MainCard>
  );
}
