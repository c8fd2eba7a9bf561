/*
 * Exports an empty French table, which compiles only while the English reasons have no keys.
 */
import type english from '../../../../common/reasons/dj-pools';

export default {} satisfies Record<keyof typeof english, string>;
