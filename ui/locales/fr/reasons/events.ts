import type english from '../../../../common/reasons/events';

export default {} satisfies Record<keyof typeof english, string>;
