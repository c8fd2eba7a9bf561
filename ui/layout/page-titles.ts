/**
 * Turns an address into a name for usage events and a window title. Both getters ask findPage,
 * which tries the exact table first and then the patterns. An address that matches neither still
 * gets a usable name and title.
 */
const PRODUCT_NAME = 'Harbenlow';

/** By address: the name that usage events give a page, and its title in the window's bar. */
const PAGES: Record<string, [name: string, title: string]> = {
  '/discover': ['discover', 'Discover'],
  '/home': ['home', 'Home'],
  '/music/my-music': ['my_music', 'My Music'],
  '/music/manage-folders': ['manage_folders', 'Manage Folders'],
  '/music/deleted-files': ['deleted_files', 'Deleted Files'],
  '/music/duplicates': ['duplicates', 'Duplicates'],
  '/music/genres': ['genres', 'Genres'],
  '/playlists/my-playlists': ['my_playlists', 'My Playlists'],
  '/playlists/curated-playlists': ['curated_playlists', 'Curated Playlists'],
  '/playlists/import-spotify': ['import_spotify', 'Import Spotify'],
  '/playlists/import-apple': ['import_apple', 'Import Apple Music'],
  '/playlists/import-tidal': ['import_tidal', 'Import Tidal'],
  '/playlists/import-file': ['import_file', 'Import File'],
  '/playlists/import-text': ['import_text', 'Import Text'],
  '/settings': ['settings', 'Settings'],
  '/settings/profile': ['settings_profile', 'Profile Settings'],
  '/settings/password': ['settings_password', 'Password Settings'],
  '/settings/account': ['settings_account', 'Account Settings'],
  '/settings/security': ['settings_security', 'Security Settings'],
  '/charts': ['charts', 'Charts'],
  '/profile': ['profile', 'Profile'],
};

/**
 * The first match wins. The playlist patterns take exactly one further segment, so
 * '/playlists/curated-playlists/abc/def' matches none; the settings pattern takes whatever lies
 * below '/settings/' and is not in PAGES.
 */
const PAGE_FAMILIES: [address: RegExp, name: string, title: string][] = [
  [/^\/playlists\/curated-playlists\/[^/]+$/, 'curated_playlist_detail', 'Curated Playlist'],
  [/^\/playlists\/import-(spotify|apple|tidal|file|text)\/[^/]+$/, 'playlist_detail', 'Playlist Detail'],
  [/^\/settings\//, 'settings', 'Settings'],
];

function findPage(address: string): [name: string, title: string] | undefined {
  // A plain lookup would also find inherited keys such as 'constructor'.
  if (Object.hasOwn(PAGES, address)) return PAGES[address];
  const family = PAGE_FAMILIES.find(([pattern]) => pattern.test(address));
  return family && [family[1], family[2]];
}

export function getPageName(address: string): string {
  // '/music/wishlist' becomes '_music_wishlist' and, without its first character,
  // 'music_wishlist'. For '/' nothing is left, and the empty string turns into 'unknown'.
  return findPage(address)?.[0] ?? (address.replaceAll('/', '_').slice(1) || 'unknown');
}

export function getPageTitle(address: string): string {
  const title = findPage(address)?.[1];
  return title ? `${title} | ${PRODUCT_NAME}` : PRODUCT_NAME;
}
