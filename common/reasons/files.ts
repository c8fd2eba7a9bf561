/**
 * Failures of files, drives and interrupted work. A name in braces becomes a value that `Refusal`
 * demands, because `as const` keeps each text as a literal type; an entry without braces is a
 * `PlainReasonKey`. The last two wrap other failures: `inEnglish` puts in the `error` of a single
 * failure, and joins those of a list with "; ", so that `several` with the errors "A" and "B"
 * reads "A; B".
 */
export default {
  // What the codes of the system mean for the user
  locked: 'A file is write-protected, or another program is using it.',
  'disk-full': 'The drive is full.',
  'read-only': 'The drive can only be read.',
  damaged: 'A file is damaged, or of another kind than its name says.',
  'system-failure': 'A file could not be read or written. Is its drive all right?',
  'database-failure': 'A database could not be read or changed.',
  'work-ended': 'A part of the application has ended unexpectedly. Please try again.',
  // Files and drives
  'left-damaged': 'The file is damaged and was left as it is',
  'drive-away': 'The drive of {path} is not connected',
  'drive-silent': 'The drive at {path} does not answer',
  'path-gone': '{path} is not there',
  'place-taken': 'A file already exists at {path}',
  'changed-meanwhile': '{path} was changed by another program while it was being written',
  'being-changed': '{path} is being changed by another program',
  'not-verified': 'Verification failed: written content does not match',
  'not-now': 'This cannot be started now.',
  stopped: 'This work was stopped.',
  'part-of': 'Already part of {path}',
  'is-folder': '{path} is a folder',
  'copy-differs': 'Copy verification failed: original={original}, copy={copy}',
  'no-more-room': 'The tags of this file have no more room',
  'scan-cancelled': 'The scan was cancelled.',
  // What it is about, and then one of the above
  about: '{name}: {reason}',
  several: '{reasons}',
} as const;
