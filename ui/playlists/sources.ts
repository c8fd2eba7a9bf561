/** A streaming service under all the words that it goes by. */
export interface StreamingSource {
  /** In addresses of the window, and where the cloud says which services have a song. */
  id: 'spotify' | 'apple_music' | 'tidal';
  name: string;
  /** On the wishlist, as the playlist that a song came from, and in addresses of the cloud. */
  provider: string;
  /** Where user playlists and usage events say what they were made of. */
  shortName: 'spotify' | 'apple' | 'tidal';
  /** Among the links of a song in a user playlist. */
  link: 'spotify' | 'appleMusic' | 'tidal';
}

export const STREAMING_SOURCES: readonly StreamingSource[] = [
  { id: 'spotify', name: 'Spotify', provider: 'spotify', shortName: 'spotify', link: 'spotify' },
  { id: 'apple_music', name: 'Apple Music', provider: 'apple-music', shortName: 'apple', link: 'appleMusic' },
  { id: 'tidal', name: 'Tidal', provider: 'tidal', shortName: 'tidal', link: 'tidal' },
];

/** By any of its words. */
export const findSource = (word: string): StreamingSource | undefined =>
  STREAMING_SOURCES.find(({ id, provider, shortName }) => [id, provider, shortName].includes(word));
