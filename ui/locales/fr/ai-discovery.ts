/*
 * An empty French set, which compiles just as long as the English file of the same name has no
 * keys.
 */
import type english from '../en/ai-discovery';

export default {} satisfies Record<keyof typeof english, string>;
