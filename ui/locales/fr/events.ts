/*
 * An empty French set, tied to the English keys by type, so it must gain an entry for each one
 * added there.
 */
import type english from '../en/events';

export default {} satisfies Record<keyof typeof english, string>;
