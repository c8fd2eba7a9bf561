/**
 * English wordings for four text tools and for the preview and apply steps they share, kept as
 * flat keys: a prefix such as strip-urls groups them, but nothing is nested. In the apply text the
 * exact case =0 wins over the plural categories, so 0 gives "Apply Changes", 1 "Apply 1 Change"
 * and 5 "Apply 5 Changes"; without it 0 would fall into "other" and read "Apply 0 Changes". The
 * outcome texts take successCount and failedCount, not count. A bare {count} prints 1200 as it is,
 * while {count, number} groups it as 1,200.
 */
export default {
  'text-tools.desktop-only': 'Text Tools is only available in the desktop application.',
  'text-tools.check-all': 'Check All',
  'text-tools.uncheck-all': 'Uncheck All',
  'text-tools.search': 'Search results',
  'text-tools.preview': 'Preview Changes',
  'text-tools.scanning': 'Scanning...',
  'text-tools.apply': '{count, plural, =0 {Apply Changes} one {Apply # Change} other {Apply # Changes}}',
  'text-tools.applying': 'Applying...',
  'text-tools.hint': 'Click "Preview Changes" to scan your library for matching tracks.',
  'text-tools.nothing-found': 'Nothing in your library would change.',
  'text-tools.results': 'Preview Results',
  'text-tools.matches': '{count, number} matches',
  'text-tools.select-all': 'Select All',
  'text-tools.deselect-all': 'Deselect All',
  'text-tools.select': 'Select change',
  'text-tools.field': 'Field',
  'text-tools.current-value': 'Current Value',
  'text-tools.new-value': 'New Value',
  'text-tools.preview-failed': 'Failed to generate preview',
  'text-tools.apply-failed': 'Failed to apply changes',
  'text-tools.applied-success': 'Updating {successCount, plural, one {# tag} other {# tags}}',
  'text-tools.applied-error': '{failedCount, plural, one {# change} other {# changes}} failed',
  'text-tools.applied-info':
    'Updating {successCount, plural, one {# tag} other {# tags}}, {failedCount, number} failed',

  'find-replace.description':
    'Search for specific text across your music metadata and replace it with something else. Useful for fixing typos, standardizing featuring formats, or cleaning up tags.',
  'find-replace.fields': 'Search and replace text in the selected fields',
  'find-replace.find': 'Find',
  'find-replace.replace': 'Replace with',
  'find-replace.caseSensitive': 'Case sensitive',
  'find-replace.wholeWord': 'Whole word',
  'find-replace.removeEmptyBrackets': 'Remove empty brackets',

  'change-case.description':
    'Standardize the casing of your track metadata. Title Case capitalizes each word while keeping common articles (in, the, of) lowercase and preserving abbreviations like DJ, MC, EP, and LP.',
  'change-case.fields': 'Change the casing of text in the selected fields',
  'change-case.mode': 'Case conversion mode',
  'change-case.examples': 'Examples:',
  'change-case.uppercase': 'UPPERCASE',
  'change-case.uppercase.description': 'Convert all characters to uppercase',
  'change-case.lowercase': 'lowercase',
  'change-case.lowercase.description': 'Convert all characters to lowercase',
  'change-case.titlecase': 'Title Case',
  'change-case.titlecase.description': 'Capitalize words, keep articles lowercase, preserve DJ/MC/EP',

  'convert-characters.description':
    "Replace accented and special characters with their plain ASCII equivalents. Essential for DJ software compatibility — some CDJs and controllers can't display characters like é, ñ, or ü correctly.",
  'convert-characters.fields': 'Convert special characters to ASCII in the selected fields',
  'convert-characters.explanation':
    'Converts accented and special characters to their ASCII equivalents. Useful for DJ software compatibility where special characters may not display correctly.',
  'convert-characters.enabled': '{count} of {total} conversions enabled',

  'strip-urls.description':
    'Find and remove website URLs and email addresses embedded in your track metadata. Common in tracks downloaded from promo pools or label sites that include promotional links in tags.',
  'strip-urls.fields': 'Scan for URLs and email addresses in the selected fields',
  'strip-urls.detects':
    'Detects website URLs (http://, https://, www., bare domains like {example}). Supports all common TLDs.',
  'strip-urls.mode': 'URL stripping mode',
  'strip-urls.remove-url': 'Remove URL only',
  'strip-urls.remove-url.description':
    'Strips URLs (and emails if enabled), keeps the rest of the tag. Cleans up leftover punctuation like () or |.',
  'strip-urls.clear-tag': 'Clear entire tag',
  'strip-urls.clear-tag.description': 'Empties the entire tag if a URL (or email) is found anywhere in it',
  'strip-urls.emails': 'Also strip email addresses',
};
