import type { FoundTrack } from '../../common/library';
import { isUnknownArtist } from '../../common/unknown-artist';
import type { TrackDownloadCache } from '../dj-pools/track-downloads';
import type { AudioFeatures, TrackLinks, TrackSource } from './cloud-records';

/** A playlist from anywhere, as all screens show it. */
export interface UniversalPlaylist {
  id: string;
  name: string;
  description?: string;
  /** The address of its cover. */
  thumbnail?: string;
  tracks: UniversalPlaylistTrack[];
}

/** A song of a playlist: what its source says of it, and what the user and the library make of it here. */
export interface UniversalPlaylistTrack extends TrackState {
  /** Chosen files are remembered by it, so a song has the same one wherever it can. */
  id: string;
  name: string;
  artists: PlaylistArtist[];
  popularity?: number;
  bpm?: number | null;
  /** "1A" to "12B". */
  key?: string | null;
  /** From 0 to 1. */
  energy?: number | null;
  danceability?: number | null;
  valence?: number | null;
  genres?: string[];
  styles?: string[];
  releaseYear?: number | null;
  audioFeatures?: AudioFeatures;
  sources?: TrackSource[];
}

interface TrackState {
  links?: TrackLinks;
  /** Undefined until the library was searched for the song, or a file was picked for it. */
  matchData?: TrackMatchData;
  expansionTab?: ExpansionTab;
  /** What the record pools have of it. */
  downloadData?: TrackDownloadCache;
}

export type ExpansionTab = 'matches' | 'links' | 'details' | 'download';

interface PlaylistArtist {
  id: string;
  name: string;
}

/** A file of the library that may stand for the song. */
export interface TrackMatch extends FoundTrack {
  /** The user wants it exported. */
  isSelected: boolean;
}

export interface TrackMatchData {
  matches: TrackMatch[];
  areAllSelected: boolean;
  /** The library was searched for the song. A file that was picked by hand can stand in the list before. */
  isSearched: boolean;
}

/** The names of a song's artists, as far as they are known. */
export function artistNames({ artists }: Pick<UniversalPlaylistTrack, 'artists'>): string[] {
  return artists.flatMap(({ name }) => (name?.trim() && !isUnknownArtist(name) ? name.trim() : []));
}

/** The known artists in one text, which is empty when there are none. */
export const creditOf = (track: Pick<UniversalPlaylistTrack, 'artists'>): string => artistNames(track).join(', ');

/** The names in the credit of a song: "Simon, Garfunkel & Friends feat. Ada" has four. */
export function splitArtists(credit: string | null | undefined): string[] {
  const parts = (credit ?? '').split(/,\s+|\s+(?:&|feat\.|ft\.)\s+/i).map((name) => name.trim());
  const names = parts.filter(Boolean);
  return names.length > 0 ? names : ['Unknown Artist'];
}
