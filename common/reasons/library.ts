/**
 * Refusals about tracks, their deletion, duplicates and scans. The places are part of the contract
 * with the callers: renaming `{path}` or `{id}` here changes the values that `Refusal` accepts,
 * and callers that still pass the old name no longer compile.
 */
export default {
  'deleted-already': 'Track {id} is already deleted',
  'no-track': 'Track with ID {id} not found',
  'no-deletion': 'Deleted file record {id} not found',
  'not-deleted': 'Failed to soft delete track: {reason}',
  'unsafe-path': 'Invalid or unsafe file path',
  'system-folder': 'Access to system directories is not allowed',
  'kept-gone': 'Kept file is missing: {path}',
  'last-copy': 'No other copy of this song is left: {path}',
  'one-file': 'Both are the same file: {path}',
  'no-group': 'Duplicate group {id} not found',
  'folder-forbidden':
    'macOS does not let Harbenlow read {path}. Allow it in the system settings, under Privacy & Security.',
  'online-only': 'Songs that are only online were left out: {count}. Download them to have them here.',
  'scan-running': 'Scan already in progress',
} as const;
