export default {
  'sign-in-needed': 'Authentication required. Please log in to access this resource.',
  'sign-in-refused': 'Authentication failed. Please log in again.',
  'cloud-unreachable': 'The cloud cannot be reached. Is this computer connected to the internet?',
  'cloud-unreadable': 'The cloud sent an answer that this version of Harbenlow cannot read.',
  /** Has the words of the cloud, and of who asked it. */
  'cloud-refused': '{words}',
} as const;
