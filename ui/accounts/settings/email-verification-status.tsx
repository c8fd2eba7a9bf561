/*
 * Shows the user's email address with a chip for whether it is verified, and offers to resend the
 * verification mail as long as it is not. Both the chip and the button read emailVerified from
 * useAuth, so they change together when the user there does.
 */
import CheckCircleOutlined from '@mui/icons-material/CheckCircleOutlined';
import MailOutlined from '@mui/icons-material/MailOutlined';
import WarningAmber from '@mui/icons-material/WarningAmber';
import Chip from '@mui/material/Chip';
import Stack from '@mui/material/Stack';
import Typography from '@mui/material/Typography';
import { MainCard } from '../../kit/cards/main-card';
import { useText } from '../../locales/use-text';
import { ResendVerificationButton } from '../resend-verification-button';
import { useAuth } from '../use-auth';

/**
 * Without a user the address stays blank and the unverified chip and resend button appear.
 * SecuritySettings renders it only for a user with a password provider.
 */
export function EmailVerificationStatus() {
  const { user } = useAuth();
  const text = useText();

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
        {!user?.emailVerified && <ResendVerificationButton variant="outlined" pauseLabel="Resend in {seconds}s" />}
      </Stack>
    </MainCard>
  );
}
