/*
 * Offers a button that asks the account service for another verification e-mail and then counts
 * down before it can be pressed again. A successful resend sets secondsLeft, and an effect lowers
 * it by one each second until it reaches zero.
 */
import MailOutlined from '@mui/icons-material/MailOutlined';
import Button, { type ButtonProps } from '@mui/material/Button';
import { useEffect, useState } from 'react';
import { useText } from '../locales/use-text';
import { accounts } from './accounts';
import { errorCode, errorForLog, getAuthErrorMessage } from './auth-errors';
import { useAuth } from './use-auth';
import { useNotice } from './use-notice';

const PAUSE_SECONDS = 60;

interface Props extends ButtonProps {
  /** The label while the next e-mail has to wait. */
  pauseLabel: 'Resend available in {seconds} seconds' | 'Resend in {seconds}s';
}

/** Sends the verification e-mail again, at most once a minute. */
export function ResendVerificationButton({ pauseLabel, ...button }: Props) {
  const { user } = useAuth();
  const [isSending, setSending] = useState(false);
  const [secondsLeft, setSecondsLeft] = useState(0);
  const notify = useNotice('top');
  const text = useText();

  // Each run sets one timer for one step: 60 becomes 59, the new value runs the effect again, and
  // at 0 no further timer is set. The cleanup stops a pending step when the button unmounts.
  useEffect(() => {
    if (secondsLeft === 0) return;
    const timer = setTimeout(() => setSecondsLeft(secondsLeft - 1), 1000);
    return () => clearTimeout(timer);
  }, [secondsLeft]);

  async function resend() {
    setSending(true);
    try {
      await (await accounts).sendVerification();
      // Set after the call has succeeded, so a failed attempt starts no pause and can be repeated
      // at once.
      setSecondsLeft(PAUSE_SECONDS);
      notify(text('Verification email sent to {email}', { email: user?.email ?? '' }), 'success');
    } catch (error) {
      console.error('Error sending verification email:', errorForLog(error));
      const isTooOften = errorCode(error) === 'auth/too-many-requests';
      notify(isTooOften ? 'Too many requests. Please try again later.' : getAuthErrorMessage(error), 'error');
    }
    // Reached after success and failure alike, because the catch does not throw again.
    setSending(false);
  }

  // The caller's props are spread first, so disabled, loading and onClick from here win over them.
  return (
    <Button
      {...button}
      disabled={secondsLeft > 0}
      loading={isSending}
      loadingPosition="start"
      startIcon={<MailOutlined />}
      onClick={resend}
    >
      {secondsLeft > 0 ? text(pauseLabel, { seconds: secondsLeft }) : text('Resend Verification Email')}
    </Button>
  );
}
