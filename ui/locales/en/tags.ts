/**
 * English wordings about tags being written into files, in ICU message syntax and looked up by
 * key. A plural branch is picked by count, and # prints that count: with 1 the remaining text
 * reads "1 file remaining", with 3 "3 files remaining". The names in braces are filled in by the
 * caller, so renaming one here breaks the calls that pass it. In the program-waits text {reason}
 * stands after a full stop, so it has to read as a sentence of its own.
 */
export default {
  // Tags on their way into the files
  'tag-queue.title': 'Writing Metadata',
  'tag-queue.mute': 'Mute auto-apply notifications',
  'tag-queue.unmute': 'Unmute auto-apply notifications',
  'tag-queue.resume': 'Resume',
  'tag-queue.dismiss': 'Dismiss (writing continues)',
  'tag-queue.paused': 'Paused',
  'tag-queue.remaining': '{count, plural, one {# file remaining} other {# files remaining}}',
  'tag-queue.waiting':
    '{count, plural, one {# file could not be updated yet} other {# files could not be updated yet}}. Trying again soon.',
  'tag-queue.failed': '{count, plural, one {# file could not be updated} other {# files could not be updated}}',
  'tag-queue.program-waits':
    'The changes of “{file}” have not reached {program} yet. They are tried again and again. {reason}',
  'tag-queue.program-open': '{program} is open. It gets your changes within a minute after you close it.',
  'tag-queue.complete': 'Complete',
};
