/**
 * Why tags could not be changed. `partly-edited` takes its three counts separately and nothing
 * here checks that they add up; its `reason` may be a failure itself.
 */
export default {
  'partly-edited': '{changed} of {total} tracks were changed, {unchanged} were not: {reason}',
  unsupported: 'Unsupported file format: {kind}',
  'tags-too-large': 'The tags of AIFF and WAV files of 4 GB and more cannot be changed',
  'mp4-fixed': 'The tags of this MP4 file cannot be changed',
  'mp4-full': 'The tags of this MP4 file have no more room',
  'ogg-codec': 'Only the tags of Vorbis and Opus can be changed in an Ogg file',
} as const;
