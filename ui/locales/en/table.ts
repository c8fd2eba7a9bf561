/**
 * English texts for tables: column commands, empty states and the pager. With first 1, last 50 and
 * total 1234 the pager reads "Showing 1–50 of 1,234"; "pager.shown" does without a total.
 * "pager.loading" begins with a space so that it can follow other text, and trimming it would glue
 * the two together.
 */
export default {
  'hide-column': 'Hide Column',
  'hidden-columns': 'Hidden Columns',
  'reset-table': 'Reset Table',
  'move-column': 'Move column {column}',
  'resize-column': 'Width of column {column}',
  'no-data-available': 'No data available.',
  'nothing-found': 'Nothing found.',
  'pager.shown': 'Showing {first, number}–{last, number}',
  'pager.shown-of': 'Showing {first, number}–{last, number} of {total, number}',
  'pager.loading': ' · loading…',
};
