import { SET_KINDS, type SetHistoryWindow, type SetKind } from '../../common/set-history';
import type { SqlValue } from '../database/data-source';
import { PLAYED_SECONDS, SetTuning } from './set-tuning';

/** The programs that statistics of a window are about when the user has chosen none. */
export const DEFAULT_SET_HISTORY_APP_SLUGS = ['serato'];

/** The plays that belong to a set of the given kinds, as the common table "plays", and "real_plays" among them. */
const playsOfSets = (condition = '') => `plays AS (
  SELECT id, djAppId, sessionId, setIndex, setId, sessionKind, trackId, playedAt, unixepoch(playedAt) AS playedSec,
    unixepoch(playedAt) + ${PLAYED_SECONDS} AS endSec, playDurationSec > ${SetTuning.realPlaySec} AS isReal, bpmAtPlay
  FROM dj_play_history INDEXED BY idx_dj_play_history_sets
  WHERE setId IS NOT NULL AND coalesce(isLoaded, 0) = 0
    AND coalesce(sessionKind, 'unknown') IN (SELECT value FROM json_each(?)) ${condition}
),
real_plays AS (SELECT * FROM plays WHERE isReal)`;

/** A set that reaches over a bound of the window has only its plays inside. Takes `windowParams`. */
export const WINDOW_PLAYS = playsOfSets(`AND playedAt >= ? AND playedAt < ? AND djAppId IN (
    SELECT dj_apps.id FROM dj_apps, json_each(?) AS chosen WHERE chosen.value IN (dj_apps.id, slug)
  )`);

export function windowParams(
  { start, end, kinds, djAppIds = [] }: SetHistoryWindow,
  defaultPrograms = DEFAULT_SET_HISTORY_APP_SLUGS,
): SqlValue[] {
  return [
    JSON.stringify(kinds),
    new Date(start),
    new Date(end),
    JSON.stringify(djAppIds.length > 0 ? djAppIds : defaultPrograms),
  ];
}

/** The plays of any time and program. Takes `kindsParam`. */
export const ALL_PLAYS = playsOfSets();

/** Outside of a window, no kinds are all kinds. */
export function kindsParam(kinds: SetKind[] = []): string {
  return JSON.stringify(kinds.length > 0 ? kinds : SET_KINDS);
}
