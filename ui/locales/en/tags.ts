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
  'tag-queue.locked': 'A file is write-protected, or another program is using it.',
  'tag-queue.disk-full': 'The drive is full.',
  'tag-queue.read-only': 'The drive can only be read.',
  'tag-queue.damaged': 'A file is damaged, or of another kind than its name says.',
  'tag-queue.system-failure': 'A file could not be read or written. Is its drive all right?',
  'tag-queue.complete': 'Complete',
};
