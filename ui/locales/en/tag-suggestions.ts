/**
 * English texts for suggested tags, from one suggestion to bulk and automatic changes. Most that
 * name a tag choose the word by {field}: artist, album, year and genre have branches, and any
 * other value reads as rating, even a misspelled one. So a new field needs a branch in each
 * select, which differ in capitals and in number. Field "year" with count 3 makes the bulk title
 * "Apply Year to 3 Tracks". Where the verb changes too, as in "bulk-apply.offline", each plural
 * branch holds the whole sentence. "suggestion.confidence" adds its own percent sign, so it needs
 * 87, not 0.87. Translations must keep the b tags in "suggestion.current" paired.
 */
export default {
  // In My Music
  'suggestions.count': '{count, plural, one {# Tag Suggestion} other {# Tag Suggestions}}',
  'suggestions.searching': 'Searching for Tag suggestions',
  'suggestions.load-failed': 'The tag suggestions could not be loaded.',
  'suggestions.filter': 'Show tracks by their suggestions',
  'suggestions.filter.none': 'All tracks',
  'suggestions.filter.all': 'Any suggestion',
  'suggestions.filter.field': '{field} ({count, number})',
  'suggestions.filter.clear': 'Clear',
  'suggestions.auto-apply':
    'Auto-apply: {field, select, artist {Artists} album {Albums} year {Years} genre {Genres} other {Ratings}}',
  'suggestions.review':
    'Review {field, select, artist {Artists} album {Albums} year {Years} genre {Genres} other {Ratings}} ({count, number})',
  // A single one
  'suggestion.hint': 'Suggested:\n{value}',
  'suggestion.confidence': '{percent}% confidence',
  'suggestion.click': 'Click dot to review',
  'suggestion.review': 'Review the suggestion',
  'suggestion.current': 'Current: <b>{value}</b>',
  'suggestion.empty': '(empty)',
  'suggestion.best': 'BEST',
  'suggestion.none': 'No suggestions available',
  'suggestion.reject': 'Keep current, hide suggestion',
  'suggestion.failed': 'The tag could not be changed: {message}',
  'suggestion.genres': 'Genres',
  'suggestion.genres.explanation': 'Click to toggle genres on/off',
  'suggestion.genres.current': 'Current genre - click to remove',
  'suggestion.genres.source': 'Suggested from: {sources}',
  'suggestion.genres.best': 'Best Match',
  'suggestion.genres.none': 'No genres available',
  'suggestion.genres.reject': 'Hide suggestion',
  // Suggestions for many tracks at once
  'bulk-apply.title':
    'Apply {field, select, artist {Artist} album {Album} year {Year} genre {Genre} other {Rating}} to {count, plural, one {# Track} other {# Tracks}}',
  'bulk-apply.filter': 'Show tracks',
  'bulk-apply.filter.empty':
    'Without {field, select, artist {artist} album {album} year {year} genre {genre} other {rating}}',
  'bulk-apply.filter.value':
    'Has {field, select, artist {artist} album {album} year {year} genre {genre} other {rating}}',
  'bulk-apply.filter.unchecked': 'Unchecked',
  'bulk-apply.selected': '{checked, number} of {total, number} selected',
  'bulk-apply.select-all': 'Select all visible tracks',
  'bulk-apply.select': 'Select track',
  'bulk-apply.all': 'All',
  'bulk-apply.none': 'None',
  'bulk-apply.invert': 'Invert',
  'bulk-apply.search': 'Search tracks in bulk apply preview',
  'bulk-apply.no-match': 'No tracks match your search.',
  'bulk-apply.no-tracks': 'No tracks to display.',
  'bulk-apply.current': 'Current',
  'bulk-apply.new': 'New',
  'bulk-apply.path': 'File Path',
  'bulk-apply.status': 'Status',
  'bulk-apply.status.applied': 'Applied',
  'bulk-apply.status.failed': 'Failed',
  'bulk-apply.dismiss': 'Permanently dismiss this suggestion',
  'bulk-apply.alternatives': 'Select alternative value:',
  'bulk-apply.alternatives.source': '{record} ({source})',
  'bulk-apply.offline':
    '{count, plural, one {# track is on a disconnected drive and will be skipped.} other {# tracks are on a disconnected drive and will be skipped.}}',
  'bulk-apply.done': 'Applied to {count, plural, one {# track} other {# tracks}}.',
  'bulk-apply.done.failed': '{count, number} failed.',
  'bulk-apply.failed': 'Bulk apply failed',
  'bulk-apply.progress': '{completed, number}/{total, number} tracks',
  'bulk-apply.progress.failed': '({count, number} failed)',
  'bulk-apply.apply': 'Apply to {count, plural, one {# Track} other {# Tracks}}',
  'auto-apply.switch':
    'Auto-apply {field, select, artist {artists} album {albums} year {years} genre {genres} other {ratings}}',
  'auto-apply.on':
    'Auto-apply is enabled for {field, select, artist {artist} album {album} year {year} genre {genre} other {rating}}. Future suggestions will be applied automatically during background search.',
  'auto-apply.title':
    'Enable Auto-Apply {field, select, artist {Artist} album {Album} year {Year} genre {Genre} other {Rating}}?',
  'auto-apply.explanation':
    'When enabled, future {field, select, artist {artist} album {album} year {year} genre {genre} other {rating}} suggestions will be applied automatically during background search without review.',
  'auto-apply.now':
    '{count, plural, one {All # currently selected track will be applied immediately} other {All # currently selected tracks will be applied immediately}}',
  'auto-apply.files': 'Future suggestions will be written directly to your files',
  'auto-apply.warning':
    'This cannot be undone automatically. You would need to manually revert changes to affected tracks.',
  'auto-apply.enable': 'Enable Auto-Apply',
  // In the menu of a track
  'find-suggestions': 'Find Tag Suggestions',
  'find-suggestions.label': 'Find Tag suggestions for this track',
  'find-suggestions.unavailable': 'This copy of Harbenlow has no online search',
  'find-suggestions.found': 'Tag suggestions for "{title}" wait for your review.',
  'find-suggestions.nothing': 'No better tags were found for "{title}".',
  'find-suggestions.unreachable': 'The online search cannot be reached. Please check your connection.',
  'find-suggestions.failed': 'The search for tag suggestions failed: {message}',
};
