import type { Feature } from '../feature';

/** Playlists live in the window. Here stands what is remembered of them. */
export class PlaylistServices implements Feature {
  readonly name = 'Playlist association';

  setupHandlers(): void {}
}
