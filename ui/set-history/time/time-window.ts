export type SetHistoryRange = '30d' | '3m' | '6m' | '1y' | 'all';

/** Days, months and years are those of the user's calendar; the time of day stays. */
const GO_BACK: Record<SetHistoryRange, (date: Date) => number> = {
  '30d': (date) => date.setDate(date.getDate() - 30),
  '3m': (date) => date.setMonth(date.getMonth() - 3),
  '6m': (date) => date.setMonth(date.getMonth() - 6),
  '1y': (date) => date.setFullYear(date.getFullYear() - 1),
  all: (date) => date.setTime(0),
};

export const SET_HISTORY_RANGES = Object.keys(GO_BACK) as SetHistoryRange[];

interface TimeWindow {
  start: Date;
  end: Date;
}

/** From that long ago until now. */
export function rangeToWindow(range: SetHistoryRange): TimeWindow {
  const end = new Date();
  const start = new Date(end);
  GO_BACK[range](start);
  return { start, end };
}

export function lastFiveYears(): TimeWindow {
  const end = new Date();
  const start = new Date(end);
  start.setFullYear(end.getFullYear() - 5);
  return { start, end };
}
