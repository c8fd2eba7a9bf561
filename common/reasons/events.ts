/**
 * Why Brivora could not be used. `brivora-code-refused` is nothing but a place, so its message is
 * whatever `words` holds; the others take no values.
 */
export default {
  'brivora-not-connected': 'Brivora not connected. Please connect your account.',
  'brivora-expired': 'HTTP 401: Brivora session expired. Please reconnect your account.',
  'brivora-unreachable': 'Brivora cannot be reached. Is this computer connected to the internet?',
  'brivora-unreadable': 'Brivora sent an answer that this version of Harbenlow cannot read.',
  /** Has the words of the cloud. */
  'brivora-code-refused': '{words}',
} as const;
