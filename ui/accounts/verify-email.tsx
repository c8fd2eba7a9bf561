/*
 * Keeps asking the account service whether the address has been verified, every five seconds and
 * when the user presses the button. Both ways run through one function, which reports the first
 * success once to analytics and the user. The page navigates by itself in one case, when
 * initialization is over and nobody is signed in; resending the e-mail is left to its own button.
 */
import MailOutlined from '@mui/icons-material/MailOutlined';
import Alert from '@mui/material/Alert';
import Button from '@mui/material/Button';
import Stack from '@mui/material/Stack';
import Typography from '@mui/material/Typography';
import { useCallback, useEffect, useRef, useState } from 'react';
import { useNavigate } from 'react-router';
import { useText } from '../locales/use-text';
import { analytics } from '../services/analytics';
import { errorForLog } from './auth-errors';
import { AuthWrapper } from './auth-wrapper';
import { ResendVerificationButton } from './resend-verification-button';
import { useAuth } from './use-auth';
import { useNotice } from './use-notice';
import { needsEmailVerification } from './user-profile';

const POLL_MS = 5000;

/** Waits until the user has followed the link in the e-mail. The guard of the sign-in pages then moves the user on. */
export default function VerifyEmail() {
  const { user, isInitialized, logout, refreshUser } = useAuth();
  const [isChecking, setChecking] = useState(false);
  // A ref and not state, because a second check that is already under way has to see the change at
  // once.
  const isReported = useRef(false);
  const navigate = useNavigate();
  const notify = useNotice('top');
  const text = useText();

  // The interval does not wait for a check to end, so a slow poll and a click can overlap. Reading
  // and setting the flag after the await, with nothing asynchronous in between, lets one of them
  // report. Both still return true.
  const isVerifiedNow = useCallback(async () => {
    if (!(await refreshUser())) return false;
    if (!isReported.current) {
      isReported.current = true;
      analytics.logOnboardingStep('email_verification_complete');
      notify('Email verified successfully!', 'success');
    }
    return true;
  }, [refreshUser, notify]);

  // A missing user means signed out only after initialization. The timer exists only while
  // verification is due, and a change of user clears the old one before another is set.
  useEffect(() => {
    if (isInitialized && !user) navigate('/login', { replace: true });
    if (!needsEmailVerification(user)) return;
    const timer = setInterval(isVerifiedNow, POLL_MS);
    return () => clearInterval(timer);
  }, [isInitialized, user, isVerifiedNow, navigate]);

  async function check() {
    setChecking(true);
    const isVerified = await isVerifiedNow();
    setChecking(false);
    if (!isVerified) notify('Email not yet verified. Please check your inbox.', 'info');
  }

  // Does not navigate: once the user is gone from the store, the effect above leads to the login
  // page.
  async function leave() {
    try {
      await logout();
    } catch (error) {
      console.error('Error logging out:', errorForLog(error));
    }
  }

  return (
    <AuthWrapper>
      <Stack spacing={3}>
        <Stack spacing={1}>
          <Typography variant="h3" component="h1">
            {text('Verify Your Email')}
          </Typography>
          <Typography color="textSecondary">{text('Please verify your email to continue using Harbenlow')}</Typography>
        </Stack>
        <Alert severity="info" icon={<MailOutlined />}>
          <Typography>{text('A verification email has been sent to:')}</Typography>
          <Typography sx={{ fontWeight: 'bold', my: 1, overflowWrap: 'anywhere' }}>{user?.email}</Typography>
          <Typography>
            {text(
              "Please check your inbox and click the verification link. If you don't see the email, check your spam folder.",
            )}
          </Typography>
        </Alert>
        <ResendVerificationButton fullWidth variant="contained" pauseLabel="Resend available in {seconds} seconds" />
        <Button fullWidth variant="outlined" loading={isChecking} loadingPosition="start" onClick={check}>
          {text('Check Verification Status')}
        </Button>
        <Button fullWidth onClick={leave}>
          {text('Logout')}
        </Button>
      </Stack>
    </AuthWrapper>
  );
}
