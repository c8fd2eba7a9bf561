import { useEffect, useEffectEvent } from 'react';

/** Acts once nothing of `watched` has changed for that long, such as what the user types. */
export function useAfterPause(watched: readonly unknown[], pauseMs: number, act: () => void): void {
  const actNow = useEffectEvent(act);
  useEffect(() => {
    const timer = setTimeout(() => actNow(), pauseMs);
    return () => clearTimeout(timer);
  }, [...watched, pauseMs]);
}
