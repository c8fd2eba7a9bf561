/*
 * An empty French set; a first key in its English counterpart makes this object fail the type
 * check until it is translated.
 */
import type english from '../en/dj-pools';

export default {} satisfies Record<keyof typeof english, string>;
