import type { ScanOrder } from './duplicate-scans';

/** What the thread of a scan begins with. */
export interface ScanStart extends ScanOrder {
  dbPath: string;
  turn: Int32Array;
}

const SEARCHING = 0;
const SAVING = 1;
const CANCELLED = 2;

/**
 * Whether a scan is saved or cancelled, which the main process and the scan's thread decide between them: whoever comes
 * first. A user who cancels wants everything as it was.
 */
export const newTurn = () => new Int32Array(new SharedArrayBuffer(4));
export const beginSaving = (turn: Int32Array) => Atomics.compareExchange(turn, 0, SEARCHING, SAVING) === SEARCHING;
export const cancel = (turn: Int32Array) => Atomics.compareExchange(turn, 0, SEARCHING, CANCELLED) === SEARCHING;
export const isSaving = (turn: Int32Array) => Atomics.load(turn, 0) === SAVING;
