import { createNews } from '../kit/subscriptions';

/** New folders are in the library, and wait for their first scan. */
export const { tell: foldersAdded, follow: onFoldersAdded } = createNews<[]>();
