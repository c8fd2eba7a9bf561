import { createNews } from '../kit/subscriptions';

/** The folders with these ids have come into the library, and wait for their first scan. */
export const { tell: foldersAdded, follow: onFoldersAdded } = createNews<[ids: number[]]>();
