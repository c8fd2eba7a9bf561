import type { DeletedFilesSize } from '../../../common/library';

const DAY_MS = 86_400_000;
const DAYS_BETWEEN = 7;
/** Less is not worth a word: it is a song or two. */
const LEAST_BYTES = 50 * 1024 ** 2;

export interface ReminderState {
  /** When the notice was shown last. */
  lastNotificationDate: string | null;
  dismissedThisWeek: boolean;
}

/** The user is told of the space that deleted files take up, at most once a week. */
export function isReminderDue(size: DeletedFilesSize | undefined, state: ReminderState, now: number): boolean {
  if (!size || size.sizeBytes < LEAST_BYTES || state.dismissedThisWeek) return false;
  return state.lastNotificationDate === null || isWeekOver(state, now);
}

export function isWeekOver({ lastNotificationDate }: ReminderState, now: number): boolean {
  if (lastNotificationDate === null) return false;
  return Math.floor((now - Date.parse(lastNotificationDate)) / DAY_MS) >= DAYS_BETWEEN;
}
