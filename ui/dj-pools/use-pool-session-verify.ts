import { useEffect } from 'react';
import { showNotice, takeBackAnswer } from '../kit/notice';
import { useText } from '../locales/use-text';
import { poolNameOf } from './pool-state';
import { SessionCheck } from './session-check';
import { useDjPoolStore } from './store/dj-pool-store';

const CHECK_INTERVAL_MS = 60 * 60_000;

/** Keeps an eye on the sign-ins of the pools, and says so when one has ended. */
export function usePoolSessionVerify(): void {
  const text = useText();
  useEffect(() => {
    const check = new SessionCheck((slug) => {
      const pool = poolNameOf(useDjPoolStore.getState(), slug);
      // Who says that they have signed in is believed until the site has answered.
      takeBackAnswer(text('pools.signed-in', { pool }));
      showNotice(text('pools.session-expired', { pool }), 'warning');
    });
    const look = () => void check.run();
    look();
    const timer = setInterval(look, CHECK_INTERVAL_MS);
    window.addEventListener('focus', look);
    const unsubscribe = useDjPoolStore.subscribe((now, before) => {
      if (now.sessionVerifyNonce !== before.sessionVerifyNonce) void check.ask();
      if (now.poolConnectivityEpoch !== before.poolConnectivityEpoch) look();
    });
    return () => {
      clearInterval(timer);
      window.removeEventListener('focus', look);
      unsubscribe();
    };
  }, [text]);
}
