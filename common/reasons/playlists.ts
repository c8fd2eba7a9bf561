/**
 * Why a playlist could not be read, or a choice in it not kept. The limits are plain words in
 * these texts, so they do not follow a limit that changes in code; only `size`, `format` and
 * `reason` are filled in.
 */
export default {
  'playlist-unread': 'Failed to read file: {reason}',
  'playlist-unparsed': 'Failed to parse {format} file: {reason}',
  'playlist-file-size': 'File size {size}MB exceeds limit of 10MB',
  'playlist-size': 'File too large. Maximum size is 10MB',
  'playlist-lines': 'Too many lines. Maximum is 50000 lines',
  'playlist-line-length': 'Line too long. Maximum length is 10000 characters',
  'choices-not-remembered':
    'Your choice holds in this playlist, but it could not be stored for the next time. Is the drive full? Then make room and choose again.',
} as const;
