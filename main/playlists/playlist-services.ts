/*
 * Answers the window's requests to read, store and delete the files chosen for playlist songs. All
 * handlers share one repository, whose queue of writes keeps later choices behind earlier ones and
 * is waited for when the feature stops.
 */
import type { Feature } from '../feature';
import { handleWithAuth } from '../shell/requests';
import { PlaylistTrackAssociationRepository } from './association-repository';

/** Playlists live in the window. Here stands what is remembered of them. */
export class PlaylistServices implements Feature {
  readonly name = 'Playlist association';

  readonly associations = new PlaylistTrackAssociationRepository();

  setupHandlers(): void {
    const { associations } = this;
    // An empty answer would select everything that the user refused.
    handleWithAuth(
      'playlist-association:getBulk',
      (_request, { playlistTrackIds }) => associations.getBulk(playlistTrackIds),
      { failure: 'PLAYLIST_ASSOCIATION_GET_BULK error:' },
    );
    handleWithAuth(
      'playlist-association:upsert',
      async (_request, choices) => {
        // The window may send one choice or a list; both become a list. True is answered only once
        // the writing is done.
        await associations.upsert([choices].flat());
        return true;
      },
      { failure: 'PLAYLIST_ASSOCIATION_UPSERT error:', failedAnswer: false },
    );
    handleWithAuth(
      'playlist-association:delete',
      (_request, pair) => {
        associations.delete(pair);
        return true;
      },
      { failure: 'PLAYLIST_ASSOCIATION_DELETE error:', failedAnswer: false },
    );
  }

  /**
   * The quit steps name the database after the features, so queued choices are waited for here.
   */
  stop(): Promise<void> {
    return this.associations.settle();
  }
}
