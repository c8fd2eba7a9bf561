/**
 * English texts for the dashboard, its statistics and the release notes, many of them in ICU
 * message syntax. In a plural, # stands for the count, and "other" must be there. The form "::.0"
 * writes one decimal, and the percent sign after it is plain text, so the value must already run
 * from 0 to 100: count 1 and percent 12.34 give "1 track (12.3%)", while 0.1234 would read as
 * 0.1%. "{count, number}" groups the digits, so 12345 becomes "12,345". A straight apostrophe is
 * harmless before a letter, as in "What's", but right before a brace it would quote the
 * placeholder instead of filling it.
 */
export default {
  dashboard: 'Dashboard',
  'dashboard.description': 'Insights into your music collection',
  'dashboard.failed': 'Failed to load analytics data. Please try again later.',
  'dashboard.empty': 'No Music in Library',
  'dashboard.empty.explanation':
    'Your music library is empty. Add some music folders to see analytics about your collection.',
  'dashboard.add-folders': 'Add Music Folders',
  'dashboard.loading': 'Loading...',
  'dashboard.tracks': 'Tracks',
  'dashboard.track-number': 'Number of Tracks',
  'dashboard.track-count': '{count, plural, one {# track} other {# tracks}}',
  'dashboard.track-share': '{count, plural, one {# track} other {# tracks}} ({percent, number, ::.0}%)',

  'dashboard.health': 'Library Health',
  'dashboard.total_tracks': 'Total Tracks',
  'dashboard.duplicates': 'Duplicates',
  'dashboard.missing_keys': 'Missing Keys',
  'dashboard.missing_bpm': 'Missing BPM',
  'dashboard.missing_genre': 'Missing Genre',
  'dashboard.low_quality': 'Low Quality',
  'dashboard.missing_cues': 'Missing Cues',
  'dashboard.storage': 'Storage Used',
  'dashboard.fingerprints': 'Audio Fingerprints',
  'dashboard.fingerprints.coverage': '{coverage, number, ::.0}%',
  'dashboard.fingerprints.count': '{fingerprinted, number} tracks',
  'dashboard.fingerprints.failed': '{fingerprinted, number} tracks, {failed, number} failed',
  'dashboard.suggestions': 'Track Suggestions',
  'dashboard.suggestions.found': 'Metadata improvements found',

  'dashboard.insights': 'Library Insights',
  additions: 'Newest Additions',
  'additions.help':
    'Tracks recently added to your library. Use the time range selector to filter by recency. Missing date warnings indicate tracks that lack dateAdded metadata.',
  'additions.range': 'Time range',
  'additions.7d': 'Last 7 Days',
  'additions.30d': 'Last 30 Days',
  'additions.90d': 'Last 90 Days',
  'additions.6m': 'Last 6 Months',
  'additions.1y': 'Last Year',
  'additions.all': 'All Time',
  'additions.newTracks': 'New Tracks',
  'additions.newGenres': 'New Genres',
  'additions.newFolders': 'New Folders',

  'library-duration': 'Total Library Duration',
  'library-duration.help':
    "Total playtime of all tracks in your library. Useful for estimating storage needs, planning marathons, or understanding your collection's scope.",
  'library-duration.days': '{count, plural, one {# day} other {# days}}',
  'library-duration.rest': '{hours}h {minutes}m',
  'library-duration.tracks': '{count, number} tracks',

  'era-breakdown': 'Era Breakdown',
  'era-breakdown.subtitle': 'Tracks grouped by decade',
  'era-breakdown.help':
    "Distribution of tracks across decades. Helps identify your library's focus era, whether you're heavy on classics, modern hits, or have a balanced collection across time.",
  'era-breakdown.decade': 'Decade',
  'era-breakdown.missing': '{count, plural, one {# track} other {# tracks}} missing year ({percent, number, ::.0}%)',
  'era-breakdown.none': 'No era data available',

  'camelot-wheel': 'Camelot Wheel - Key Distribution',
  'camelot-wheel.subtitle': 'Compatible keys are adjacent or share the same number',
  'camelot-wheel.help':
    'The Camelot Wheel shows your track distribution across musical keys arranged in a circle. Inner ring = minor keys (A), outer ring = major keys (B). Adjacent keys and keys sharing the same number are harmonically compatible for smooth DJ mixing.',
  'camelot-wheel.name': 'Camelot Wheel',
  'camelot-wheel.inner': 'Inner: Minor (A)',
  'camelot-wheel.outer': 'Outer: Major (B)',
  'camelot-wheel.key':
    '{key} ({musicalKey}): {count, plural, one {# track} other {# tracks}} ({percentage, number, ::.0}%)',
  'camelot-wheel.unused-key': '{key} ({musicalKey}): No tracks',
  'camelot-wheel.minor': '{count} minor keys',
  'camelot-wheel.major': '{count} major keys',
  'camelot-wheel.with-keys': '{count, number} with keys',
  'camelot-wheel.without-keys': '{count, number} without keys',
  'camelot-wheel.none': 'No key data available',

  'bpm-distribution': 'BPM Distribution',
  'bpm-distribution.subtitle': 'Tempo range distribution (10 BPM intervals)',
  'bpm-distribution.help':
    "BPM (Beats Per Minute) distribution shows the tempo range of your tracks. This helps you understand your library's energy levels: 60-90 BPM (slow/chill), 90-120 BPM (moderate/hip-hop), 120-140 BPM (house/techno), 140+ BPM (drum & bass/hardcore).",
  'bpm-distribution.range': 'BPM Range',
  'bpm-distribution.none': 'No BPM data available',

  'file-formats': 'File Format Breakdown',
  'file-formats.subtitle': 'Audio format distribution in your library',
  'file-formats.help':
    'Shows the distribution of audio file formats in your library. Lossless formats (FLAC, WAV, AIFF, ALAC) provide higher quality but larger file sizes. Lossy formats (MP3, AAC, M4A, OGG) are compressed for smaller sizes. Understanding your format distribution helps with storage planning and quality assessment.',
  'file-formats.share': '{count, plural, one {# file} other {# files}} ({percent, number, ::.0}%)',
  'file-formats.none': 'No file format data available',

  'release-notes.title': "What's new in v{version}",
  'release-notes.all': 'See all changes →',
  'release-notes.dismiss': 'Dismiss release notes',
};
