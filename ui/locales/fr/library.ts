/*
 * An empty French set that index.ts still spreads, so texts added here reach the merged messages
 * without a change there.
 */
import type english from '../en/library';

export default {} satisfies Record<keyof typeof english, string>;
