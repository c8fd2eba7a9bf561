/**
 * English texts that present the tools, built on a key pattern: "tool." and a name give the title,
 * and the endings ".why", ".headline" and ".points" give the short reason, the heading and the
 * list. A new tool needs all four; an ".open" label of its own is there for some tools only, while
 * "discover.open" takes a {title}. Points are parted by \n alone, so commas may stand inside one:
 * the four breaks in "tool.my-music.points" make five points. A stray \n would add a point, and a
 * missing one would run two together. Apostrophes are the curly kind, which message syntax does
 * not take for a quoting sign.
 */
export default {
  'discover.description': 'Every tool in Harbenlow and what it’s for. Click any tile for the details.',
  'discover.new': 'NEW',
  'discover.new-count': '{count} NEW',
  'discover.see': 'See what it does',
  'discover.later': 'Maybe later',
  'discover.open': 'Open {title}',
  'discover.group.discover': 'What’s New',
  'discover.group.assistants': 'AI & events',
  'discover.group.library': 'Library',
  'discover.group.cleanup': 'Cleanup & cataloging',
  'discover.group.playlists': 'Playlists',
  'discover.group.support': 'Support',

  // The tools. Each line of a list is one of its points.
  'tool.dj-pools': 'DJ Pools',
  'tool.dj-pools.why': 'Search, preview, and download tracks from your favorite DJ pools without leaving Harbenlow.',
  'tool.dj-pools.headline': 'All your DJ pools, one search.',
  'tool.dj-pools.points':
    'Sign in once to each pool that you subscribe to\nListen to a version before you download it\nDownloads go to the folder you chose, and straight into your library',
  'tool.dj-pools.open': 'Connect DJ Pools',
  'tool.ai-agent': 'Harbenlow AI Agent',
  'tool.ai-agent.why': 'Build DJ-grade playlists in seconds, trained by working DJs.',
  'tool.ai-agent.headline': 'Say what the night needs, and get a set for it.',
  'tool.ai-agent.points':
    'Describe the crowd and the mood in your own words\nRefine the set until it fits\nSee which of its songs you own, and export them to your DJ app',
  'tool.ai-agent.open': 'Try AI Agent',
  'tool.brivora-events': 'Brivora Events',
  'tool.brivora-events.why': 'Browse your gigs, timelines, song lists, and guest requests without leaving Harbenlow.',
  'tool.brivora-events.headline': 'Your clients’ song lists become crates.',
  'tool.brivora-events.points':
    'See dates, venues, contacts and the timeline of each gig\nFind the songs of an event in your library\nExport one crate for the evening, and one for each part of it',
  'tool.brivora-events.open': 'Open Brivora Events',
  'tool.set-history': 'Set History',
  'tool.set-history.why': 'See what you actually played — every Serato set, analyzed track-by-track.',
  'tool.set-history.headline': 'Every set you played, song by song.',
  'tool.set-history.points':
    'Sets of VirtualDJ and djay Pro count as well\nTag sets with their venue and the kind of event\nFind songs that you used to play and have forgotten',
  'tool.set-history.open': 'Open Set History',
  'tool.my-music': 'My Music',
  'tool.my-music.why': 'The central place for your entire library with deep search and advanced filters.',
  'tool.my-music.headline': 'Your whole library in one list.',
  'tool.my-music.points':
    'Search by any words, in any order\nFilter by genre, key, BPM, rating and more\nPlay a song with its waveform, beats and cue points\nSee which crates a song is in\nReview better tags where Harbenlow knows them',
  'tool.duplicates': 'Find Duplicates',
  'tool.duplicates.why': 'Clean up duplicates and similar tracks without breaking your crates.',
  'tool.duplicates.headline': 'Keep the best copy, lose the others.',
  'tool.duplicates.points':
    'Finds copies by their names and by how they sound\nCompare their quality side by side\nThe copy that stays takes the others’ places in your crates',
  'tool.wishlist': 'Wishlist',
  'tool.wishlist.why': 'Tracks you want in your library, saved for later.',
  'tool.wishlist.headline': 'Never forget a song that somebody asked for.',
  'tool.wishlist.points':
    'Add songs from any playlist that you import\nHarbenlow looks for them in your DJ pools\nDownload many of them at once',
  'tool.manage-folders': 'Manage Folders',
  'tool.manage-folders.why': 'Watched folders that keep your library in sync as it grows.',
  'tool.manage-folders.headline': 'Say where your music lies, and that is all.',
  'tool.manage-folders.points':
    'Add folders on this computer and on your drives\nNew and changed songs are found by a scan\nSongs on a drive that is away wait for its return',
  'tool.text-tools': 'Text Tools',
  'tool.text-tools.why': 'Find & replace, case fixes, character cleanup across your tags.',
  'tool.text-tools.headline': 'Mend the tags of many songs at once.',
  'tool.text-tools.points':
    'Find words and replace them\nWrite titles and names in one case\nTurn characters that players cannot show into plain ones\nTake web addresses out of tags',
  'tool.curated-playlists': 'Curated Playlists',
  'tool.curated-playlists.why': 'Hand-picked sets from your library, ready to play.',
  'tool.curated-playlists.headline': 'Lists put together by people who play.',
  'tool.curated-playlists.points':
    'Browse by genre, and mark your favorites\nSee at once which songs you own\nExport them to your DJ app',
  'tool.import-spotify': 'Import from Spotify',
  'tool.import-spotify.why': 'Pull Spotify playlists and match them to your local library.',
  'tool.import-spotify.headline': 'From a Spotify link to a crate.',
  'tool.import-spotify.points':
    'Paste the link of a playlist, an album, an artist or a song\nEvery song is looked for in your library\nPut what is missing on your wishlist',
  'tool.import-apple': 'Import from Apple Music',
  'tool.import-apple.why': 'Match Apple Music libraries and playlists to your local files.',
  'tool.import-apple.headline': 'From an Apple Music link to a crate.',
  'tool.import-apple.points':
    'Paste the link of a playlist, an album, an artist or a song\nEvery song is looked for in your library\nPut what is missing on your wishlist',
  'tool.import-tidal': 'Import from Tidal',
  'tool.import-tidal.why': 'Match Tidal playlists to your local library.',
  'tool.import-tidal.headline': 'From a Tidal link to a crate.',
  'tool.import-tidal.points':
    'Paste the link of a playlist, an album, an artist or a song\nEvery song is looked for in your library\nPut what is missing on your wishlist',
  'tool.import-file': 'Import from File',
  'tool.import-file.why': 'Import M3U, M3U8, and CSV files into the library matcher.',
  'tool.import-file.headline': 'Playlists from other programs, matched to your songs.',
  'tool.import-file.points':
    'Drop a file into the window\nCorrect its rows before they are imported\nEvery song is looked for in your library\nExport the result to your DJ app',
  'tool.import-text': 'Import from Text',
  'tool.import-text.why': 'Paste a track list and Harbenlow matches every line to your library.',
  'tool.import-text.headline': 'A message from a client is playlist enough.',
  'tool.import-text.points':
    'Paste mails, chats, tables or numbered lists\nSwap artists and titles where they are the wrong way round\nEvery song is looked for in your library\nExport the result to your DJ app',
  'tool.support': 'In-app Support',
  'tool.support.why': 'A direct line to our support teams without leaving the app!',
  'tool.support.headline': 'Write to people who know Harbenlow.',
  'tool.support.points': 'Send the diagnostic logs along, so that nobody has to ask for them\nRead the answers here',
};
