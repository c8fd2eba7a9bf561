import type english from '../en/discover';

export default {} satisfies Record<keyof typeof english, string>;
