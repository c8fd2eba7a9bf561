/*
 * Keeps shared playlists in memory for as long as the routes live. Handlers that change a playlist
 * first pass `own`, which finds it by id and owner, and then `change`, which merges the new fields
 * into its record. The public page needs no token, but finds only playlists whose visibility is
 * public. Links to shops and streams are made up from the song's name.
 */
import type { PlaylistUpload, UserPlaylist } from '../../ui/playlists/user-playlists';
import { type CloudRequest, Refused, type Routes, signedIn } from './routes';

/** Where everybody sees shared playlists. */
const PUBLIC_SITE = 'https://playlists.example';
const USER_SLUG = 'dj-somebody';

interface Owned {
  record: UserPlaylist;
  sourceRefId: string;
  slug: string;
}

/** Keeps the playlists that users share, and knows a shop and a streaming service for every song. */
export function userPlaylistRoutes(): Routes {
  const playlists: Owned[] = [];
  const own = (request: CloudRequest): Owned => {
    const owner = signedIn(request);
    // Another user's playlist is refused just like one that does not exist.
    const found = playlists.find(({ record }) => record.id === request.params.id && record.ownerId === owner);
    if (!found) throw new Refused(404, { message: 'There is no such playlist.' });
    return found;
  };
  const change = (playlist: Owned, changes: object) => {
    // Later fields win, also when they are undefined: that is how unsharing clears the public
    // address.
    playlist.record = { ...playlist.record, ...changes };
    return playlist.record;
  };

  return {
    'POST /user-playlists/import': (request) => {
      const { sourceRefId, tracksData, title, ...upload }: PlaylistUpload = request.body;
      const ownerId = signedIn(request);
      // The source's id and the owner together identify an import. Importing again replaces only
      // the tracks; title, visibility and public address stay as they were.
      const known = playlists.find((one) => one.sourceRefId === sourceRefId && one.record.ownerId === ownerId);
      if (known) return change(known, { tracksData });
      const id = `playlist-${playlists.length + 1}`;
      // The order matters: an uploaded description replaces the null before it, while the
      // visibility after it makes each new playlist private whatever was uploaded.
      const record = { id, ownerId, title, description: null, ...upload, visibility: 'private', tracksData };
      playlists.push({ record, sourceRefId, slug: id });
      return record;
    },
    'PATCH /user-playlists/:id': (request) => change(own(request), request.body),
    'POST /user-playlists/:id/share': (request) => {
      const playlist = own(request);
      const publicUrl = `${PUBLIC_SITE}/${USER_SLUG}/${playlist.slug}`;
      return change(playlist, { visibility: 'public', publicUrl });
    },
    'POST /user-playlists/:id/unshare': (request) => {
      change(own(request), { visibility: 'private', publicUrl: undefined });
    },
    'GET /playlists/by-slug/:user/:playlist': ({ params }) => {
      // A playlist that is unshared keeps its slug but is no longer found here, so its old address
      // stops working until it is shared again.
      const shared = playlists.find(({ slug, record }) => slug === params.playlist && record.visibility === 'public');
      if (!shared || params.user !== USER_SLUG) throw new Refused(404, { message: 'There is no such playlist.' });
      return shared.record;
    },
    'POST /track-links': (request) => {
      signedIn(request);
      const songs: { id: string; artist: string; title: string }[] = request.body;
      // Results are keyed by the id that the caller sent, so it can match them without relying on
      // order.
      return { results: Object.fromEntries(songs.map(({ id, artist, title }) => [id, linksOf(`${artist} ${title}`)])) };
    },
  };
}

function linksOf(song: string) {
  const link = (name: string) => ({
    id: name.toLowerCase(),
    name,
    url: `https://${name.toLowerCase()}.example/search?q=${encodeURIComponent(song)}`,
  });
  return { categories: { recordPools: [], streaming: [link('Streams')], stores: [link('Shop')], resources: [] } };
}
