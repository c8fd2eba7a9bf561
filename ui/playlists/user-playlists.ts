/*
 * Stores a user's playlists in the cloud and shares them. toUpload turns a playlist into the
 * cloud's form and importUserPlaylist sends it; the id in the answer is what the update, share and
 * unshare calls need. Sharing yields a public address, whose slugs fetchSharedPlaylist reads
 * without a sign-in. Answers that are read pass through the zod schemas below, which also give the
 * types.
 */
import { z } from 'zod';
import { askCloud, sendToCloud } from '../services/api';
import { artistNames, type UniversalPlaylist, type UniversalPlaylistTrack } from './playlist';
import { findSource, type StreamingSource } from './sources';

/** "ai" stands for all that came from no service. */
type SharedSourceType = StreamingSource['shortName'] | 'ai';

/**
 * The cloud may send null or leave the field out; both pass.
 */
const number = z.number().nullish();
const texts = z.array(z.string()).nullish();

/**
 * A loose object keeps fields it does not know, so a new field in the cloud's answer neither fails
 * the parse nor gets lost.
 */
const sharedTrackSchema = z.looseObject({
  /** From 1. */
  position: z.number(),
  title: z.string(),
  artists: texts,
  bpm: number,
  key: z.string().nullish(),
  energy: number,
  danceability: number,
  popularity: number,
  genres: texts,
  styles: texts,
  releaseYear: number,
  /** In the cloud's own catalogue. */
  trackId: z.string().nullish(),
  links: z.record(z.string(), z.string().nullish()).nullish(),
});
export type SharedPlaylistTrack = z.infer<typeof sharedTrackSchema>;

const userPlaylistSchema = z.looseObject({
  id: z.string(),
  ownerId: z.string().nullish(),
  title: z.string(),
  description: z.string().nullish(),
  coverImageUrl: z.string().nullish(),
  sourceType: z.string().nullish(),
  /** "public" once it is shared. */
  visibility: z.string().nullish(),
  tracksData: z.array(sharedTrackSchema).nullish(),
  /** Where everybody can see it, once it is shared. */
  publicUrl: z.string().nullish(),
});
/** A playlist in the cloud, which its user can share. */
export type UserPlaylist = z.infer<typeof userPlaylistSchema>;

export interface PlaylistUpload {
  title: string;
  sourceType: SharedSourceType;
  sourceRefId: string;
  sourceTitle: string;
  coverImageUrl: string | null;
  tracksData: SharedPlaylistTrack[];
}

/**
 * askCloud puts the status and the body after these words, as in "User playlists request failed
 * (404 Not Found): …".
 */
const failure = 'User playlists request failed';

/** The same playlist always comes back as the same record. */
export const importUserPlaylist = (upload: PlaylistUpload): Promise<UserPlaylist> =>
  askCloud(userPlaylistSchema, ['user-playlists', 'import'], { body: upload, failure });

/** A description of null is none. */
export const updateUserPlaylist = (
  id: string,
  changes: { title?: string; description?: string | null },
): Promise<UserPlaylist> =>
  askCloud(userPlaylistSchema, ['user-playlists', id], { method: 'PATCH', body: changes, failure });

/**
 * The method has to be named: without a body, the default would be GET.
 */
export const shareUserPlaylist = (id: string): Promise<UserPlaylist> =>
  askCloud(userPlaylistSchema, ['user-playlists', id, 'share'], { method: 'POST', failure });

/**
 * Does not read the answer's body, so a success needs no particular shape.
 */
export async function unshareUserPlaylist(id: string): Promise<void> {
  await sendToCloud(['user-playlists', id, 'unshare'], { method: 'POST', failure });
}

export const fetchSharedPlaylist = (userSlug: string, playlistSlug: string): Promise<UserPlaylist> =>
  askCloud(userPlaylistSchema, ['playlists', 'by-slug', userSlug, playlistSlug], { requireAuth: false, failure });

/** Nothing for a playlist that is not the user's to share. */
export function toShareSourceType(pageSource: string): SharedSourceType | undefined {
  // "curated" is decided before the lookup, or it could end up as "ai" like any other source that
  // findSource does not know, such as "universal".
  return pageSource === 'curated' ? undefined : (findSource(pageSource)?.shortName ?? 'ai');
}

export function toUpload(playlist: UniversalPlaylist, sourceType: SharedSourceType, cover?: string): PlaylistUpload {
  const { id, name, thumbnail, tracks } = playlist;
  // An empty cover or thumbnail counts as none: no cover and a thumbnail of '' give null. The name
  // goes out twice, because updateUserPlaylist can change the title but not sourceTitle.
  return {
    title: name,
    sourceType,
    sourceRefId: id,
    sourceTitle: name,
    coverImageUrl: cover || thumbnail || null,
    tracksData: tracks.map(buildSharedPlaylistTrack),
  };
}

/**
 * Tests the length and the characters, not where the dashes stand. Without the g flag, test()
 * carries no position over from one song to the next.
 */
const CATALOGUE_ID = /^[\da-f-]{36}$/i;

/** What the playlist does not know of the song is left out. */
function buildSharedPlaylistTrack(track: UniversalPlaylistTrack, index: number): SharedPlaylistTrack {
  const { id, name, bpm, key, energy, danceability, popularity, genres, styles, releaseYear } = track;
  // Undefined fields vanish when the body becomes JSON. Numbers use ??, so that an energy of 0 is
  // still sent, while an empty key or an empty list is dropped.
  return {
    position: index + 1,
    title: name,
    artists: artistNames(track),
    bpm: bpm ?? undefined,
    key: key || undefined,
    energy: energy ?? undefined,
    danceability: danceability ?? undefined,
    popularity: popularity ?? undefined,
    genres: genres?.length ? genres : undefined,
    styles: styles?.length ? styles : undefined,
    releaseYear: releaseYear ?? undefined,
    trackId: CATALOGUE_ID.test(id) ? id : undefined,
    links: collectSourceLinks(track),
  };
}

function collectSourceLinks({ sources = [] }: UniversalPlaylistTrack): SharedPlaylistTrack['links'] {
  // A source adds an entry only if its service has a link name and it has an address itself. Of
  // two sources with the same link name, the later one wins.
  const links = sources.flatMap(({ service, external_url: url }) => {
    const link = findSource(service)?.link;
    return link && url ? [[link, url]] : [];
  });
  // With no entries the whole field is left out, rather than sent as {}.
  return links.length > 0 ? Object.fromEntries(links) : undefined;
}
