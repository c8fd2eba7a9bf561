/** Which library tracks the user took or refused for the songs of playlists. */
export interface PlaylistRequests {
  'playlist-association:getBulk': (request: { playlistTrackIds: string[] }) => PlaylistTrackAssociation[];
  'playlist-association:upsert': (choice: PlaylistTrackAssociation | PlaylistTrackAssociation[]) => boolean;
  'playlist-association:delete': (pair: Omit<PlaylistTrackAssociation, 'isSelected'>) => boolean;
}

export interface PlaylistTrackAssociation {
  /** By the song alone: every playlist that holds it shares the choice. */
  playlistTrackId: string;
  localTrackId: number;
  isSelected: boolean;
}
