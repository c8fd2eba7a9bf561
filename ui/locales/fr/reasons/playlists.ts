import type english from '../../../../common/reasons/playlists';

export default {} satisfies Record<keyof typeof english, string>;
