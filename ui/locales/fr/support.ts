/*
 * Exports an empty French table, which compiles only while the English one has no keys.
 */
import type english from '../en/support';

export default {} satisfies Record<keyof typeof english, string>;
