import type english from '../en/table';

export default {} satisfies Record<keyof typeof english, string>;
