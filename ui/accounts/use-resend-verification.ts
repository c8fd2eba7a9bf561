/*
 * Gives a component the means to request another verification e-mail, with a countdown that starts
 * after a successful send. The outcome goes to the callback: no argument means success, a text
 * means failure.
 */
import { useEffect, useState } from 'react';
import { accounts } from './accounts';
import { errorCode, errorForLog, getAuthErrorMessage } from './auth-errors';

const PAUSE_SECONDS = 60;

/** Sends the verification e-mail again, at most once a minute. */
export function useResendVerification(onResult: (failure?: string) => void) {
  const [isSending, setSending] = useState(false);
  const [secondsLeft, setSecondsLeft] = useState(0);

  useEffect(() => {
    if (secondsLeft === 0) return;
    // Each change of secondsLeft sets one new timer, so the count runs 60, 59 and so on down to 0,
    // where no further timer is set.
    const timer = setTimeout(() => setSecondsLeft(secondsLeft - 1), 1000);
    return () => clearTimeout(timer);
  }, [secondsLeft]);

  async function resend() {
    setSending(true);
    try {
      await (await accounts).sendVerification();
      setSecondsLeft(PAUSE_SECONDS);
      onResult();
    } catch (error) {
      console.error('Error sending verification email:', errorForLog(error));
      const isTooOften = errorCode(error) === 'auth/too-many-requests';
      onResult(isTooOften ? 'Too many requests. Please try again later.' : getAuthErrorMessage(error));
    } finally {
      setSending(false);
    }
  }

  return { resend, isSending, secondsLeft };
}
