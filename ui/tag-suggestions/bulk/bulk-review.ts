import { type Failure, failureOf } from '../../../common/failures';
import type { SerializedTrack } from '../../../common/library';
import type { ApplyResult, TagSuggestion } from '../../../common/tags';
import { selectRows } from '../../kit/table/row-selection';
import { isApplied } from '../applied-tags';
import { type Alternative, buildFieldAlternatives } from '../review/alternatives';
import { currentValue } from '../review/review-suggestion';
import { type SuggestedField, type SuggestedValue, suggestionFor } from '../suggested-field';

/** As the search has it: whatever it suggests can be chosen again. */
const FIRST_YEAR = 1900;

export interface SuggestedTrack {
  track: SerializedTrack;
  suggestion: TagSuggestion;
}

export interface BulkRow {
  /** Its place among all rows, from 0. */
  id: number;
  track: SerializedTrack;
  suggestion: TagSuggestion;
  current: SuggestedValue;
  /** What the track is to get. */
  value: SuggestedValue;
  /** The user chose this value in place of the suggested one. */
  isOwnChoice?: boolean;
  /** What came of the last attempt. */
  outcome?: 'applied' | 'failed';
  /** Why it failed. */
  failure?: Failure;
  /** Its suggestion was refused. */
  isDismissed?: boolean;
}

export type RowFilter = 'all' | 'empty' | 'has_value' | 'unchecked';

export interface BulkReview {
  rows: readonly BulkRow[];
  /** A byte for each row. */
  checked: Uint8Array;
  /** As they stand in the table, filtered, found and sorted. */
  shown: readonly BulkRow[];
  /** From here a range is checked. */
  lastClickedId?: number;
}

export type Step =
  | { type: 'show'; rows: readonly BulkRow[] }
  | { type: 'toggle'; id: number; asRange: boolean }
  | { type: 'check'; checked: Uint8Array }
  | { type: 'choose'; id: number; value: SuggestedValue }
  | { type: 'dismiss'; id: number }
  /** In the order of the rows. */
  | { type: 'applied'; tried: readonly BulkRow[]; results: readonly ApplyResult[] };

/** All are checked at first. Tracks on drives that are away cannot be written, so they have no row. */
export function beginReview(tracks: readonly SuggestedTrack[], field: SuggestedField): BulkReview {
  const reachable = tracks.flatMap(({ track, suggestion }) => {
    const value = suggestionFor(suggestion, field)?.suggested;
    if (track.isVolumeOffline || value === undefined) return [];
    return { track, suggestion, current: currentValue(track, field), value };
  });
  if (field === 'year') reachable.sort(byDistanceOfYears);
  const rows = reachable.map((row, id) => ({ ...row, id }));
  return { rows, checked: new Uint8Array(rows.length).fill(1), shown: rows };
}

export function reviewStep(review: BulkReview, step: Step): BulkReview {
  const { rows, checked, shown, lastClickedId } = review;
  const change = (id: number, changes: Partial<BulkRow>) =>
    rows.map((row) => (row.id === id ? { ...row, ...changes } : row));
  switch (step.type) {
    case 'show':
      return { ...review, shown: step.rows };
    case 'toggle': {
      const ids = step.asRange ? idsBetween(shown, lastClickedId, step.id) : [step.id];
      return { ...review, checked: check(checked, ids, !checked[step.id]), lastClickedId: step.id };
    }
    case 'check':
      return { ...review, checked: step.checked };
    case 'choose':
      return { ...review, rows: change(step.id, { value: step.value, isOwnChoice: true }) };
    case 'dismiss':
      return {
        ...review,
        rows: change(step.id, { isDismissed: true, outcome: undefined }),
        checked: check(checked, [step.id], false),
      };
    case 'applied': {
      const results = new Map(step.tried.map(({ id }, place) => [id, step.results[place]]));
      const withOutcome = (row: BulkRow): BulkRow => {
        const result = results.get(row.id);
        if (!result) return row;
        if (isApplied(result)) return { ...row, outcome: 'applied', failure: undefined };
        return { ...row, outcome: 'failed', failure: failureOf(result) };
      };
      return { ...review, rows: rows.map(withOutcome) };
    }
  }
}

const check = (checked: Uint8Array, ids: number[], isChecked: boolean) =>
  selectRows(checked, ids, isChecked) as Uint8Array;

export function passesFilter({ id, current }: BulkRow, filter: RowFilter, checked?: Uint8Array): boolean {
  if (filter === 'unchecked') return !checked?.[id];
  const isEmpty = Array.isArray(current) ? current.length === 0 : !current;
  return filter === 'all' || (filter === 'empty') === isEmpty;
}

/** The rows whose tags would be changed now. */
export function toApply(rows: readonly BulkRow[], checked: Uint8Array): BulkRow[] {
  return rows.filter(({ id, outcome, isDismissed }) => checked[id] && outcome !== 'applied' && !isDismissed);
}

/** Whether each track that is still checked has had its turn. */
export function isTried(rows: readonly BulkRow[], checked: Uint8Array): boolean {
  const chosen = rows.filter(({ id, isDismissed }) => checked[id] && !isDismissed);
  return chosen.length > 0 && chosen.every(({ outcome }) => outcome);
}

/** What the services know for the track of a row. A rating has no other values. */
export function knownValues({ suggestion }: BulkRow, field: SuggestedField): Alternative[] {
  return field === 'rating' ? [] : buildFieldAlternatives(suggestion, field, FIRST_YEAR);
}

function idsBetween(shown: readonly BulkRow[], from: number | undefined, to: number): number[] {
  const places = [from ?? to, to].map((id) => shown.findIndex((row) => row.id === id));
  const [first, last] = [Math.min(...places), Math.max(...places)];
  return first < 0 ? [to] : shown.slice(first, last + 1).map(({ id }) => id);
}

/** The most doubtful years come first, and last the tracks that had none. */
function byDistanceOfYears(one: Omit<BulkRow, 'id'>, other: Omit<BulkRow, 'id'>): number {
  const distance = ({ current, value }: Omit<BulkRow, 'id'>) =>
    current ? Math.abs(Number(value) - Number(current)) : -1;
  const artist = ({ track }: Omit<BulkRow, 'id'>) => track.tags?.artist?.join(', ') ?? '';
  return distance(other) - distance(one) || artist(one).localeCompare(artist(other));
}
