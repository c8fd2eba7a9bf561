export default {
  'brivora-not-connected': 'Brivora not connected. Please connect your account.',
  'brivora-expired': 'HTTP 401: Brivora session expired. Please reconnect your account.',
  'brivora-unreachable': 'Brivora cannot be reached. Is this computer connected to the internet?',
  /** Has the words of the cloud. */
  'brivora-code-refused': '{words}',
} as const;
