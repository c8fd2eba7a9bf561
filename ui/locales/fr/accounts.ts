import type english from '../en/accounts';

export default {} satisfies Record<keyof typeof english, string>;
