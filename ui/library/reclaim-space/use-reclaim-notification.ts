/*
 * Joins the size of the deleted files with a state in local storage to decide whether the notice
 * is visible. Visibility is kept apart from the stored state: writing the date of showing ends the
 * reminder's being due, but does not hide the card. When the window gets the focus, the size is
 * fetched again and a dismissal older than a week is lifted.
 */
import { useCallback, useEffect, useEffectEvent, useState } from 'react';
import { useLocalStorage } from '../../config/use-local-storage';
import { withDefaults } from '../../config/with-defaults';
import { useDeletedFilesSize } from '../deleted-tracks/use-deleted-files';
import { isReminderDue, isWeekOver, type ReminderState } from './reminder';

const HOUR_MS = 3_600_000;
const NEVER_SHOWN: ReminderState = { lastNotificationDate: null, dismissedThisWeek: false };

/** Decides when the notice about the Deleted folder is shown. Once there, it stays until the user puts it away. */
export function useReclaimNotification() {
  const { data: size, refetch: refetchSize } = useDeletedFilesSize();
  const [stored, setState] = useLocalStorage('reclaim-notification-state', NEVER_SHOWN);
  const state = withDefaults(NEVER_SHOWN, stored);
  const [shouldShowNotification, setShown] = useState(false);

  const evaluate = useEffectEvent(() => {
    if (!isReminderDue(size, state, Date.now())) return;
    setShown(true);
    // This write changes `stored` and so runs the effect again; the fresh date then makes the
    // check above return early.
    setState({ ...state, lastNotificationDate: new Date().toISOString() });
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: another size or another state may make it due
  useEffect(() => {
    evaluate();
    // A week can run out without any new size or state, so time itself has to be checked.
    const timer = setInterval(evaluate, HOUR_MS);
    return () => clearInterval(timer);
  }, [size, stored]);

  const beginWeek = useEffectEvent(() => {
    void refetchSize();
    if (isWeekOver(state, Date.now())) {
      setState({ lastNotificationDate: new Date().toISOString(), dismissedThisWeek: false });
    }
  });
  useEffect(() => {
    const onFocus = () => beginWeek();
    window.addEventListener('focus', onFocus);
    return () => window.removeEventListener('focus', onFocus);
  }, []);

  const dismissNotification = useCallback(() => {
    // Works on the state as stored at that moment and keeps the date of the last showing.
    setState((current) => ({ ...withDefaults(NEVER_SHOWN, current), dismissedThisWeek: true }));
    setShown(false);
  }, [setState]);

  return { shouldShowNotification, size, dismissNotification };
}
