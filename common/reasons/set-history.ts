/**
 * Clashes over names that the user gives; each text needs `name`, and brings its own quotes.
 */
export default {
  'venue-taken': 'There is already another venue named "{name}"',
  'event-type-taken': 'There is already another event type named "{name}"',
  'name-deleted': '"{name}" was deleted in the meantime',
} as const;
