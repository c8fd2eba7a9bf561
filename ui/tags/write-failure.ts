import { FILE_NOT_FOUND } from '../../common/tags';
import type { MessageKey } from '../locales/locale';

/** The first word of what the system says, and what it means for the user's files. */
const REASONS: [codes: string, meaning: MessageKey][] = [
  ['EPERM EACCES EBUSY ETXTBSY', 'tag-queue.locked'],
  ['ENOSPC EDQUOT', 'tag-queue.disk-full'],
  ['EROFS', 'tag-queue.read-only'],
];

/** What our own code says of files that are not what they should be. */
const DAMAGED = /no sound|damaged|unknown kind|of this kind|This is no|file ended/;

/** Why a file could not be changed: plain words in place of a text of the system. Other texts stay as they are. */
export function explainWriteFailure(message: string, text: (key: MessageKey) => string): string {
  if (message === FILE_NOT_FOUND) return text('file-missing');
  const [, code] = /\b(E[A-Z]{2,}): /.exec(message) ?? [];
  if (!code) return DAMAGED.test(message) ? text('tag-queue.damaged') : message;
  const reason = REASONS.find(([codes]) => codes.split(' ').includes(code));
  return text(reason?.[1] ?? 'tag-queue.system-failure');
}
