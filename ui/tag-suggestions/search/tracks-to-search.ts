import type { FingerprintRecord } from '../../../common/fingerprints';
import type { SerializedTrack } from '../../../common/library';
import { askMain } from '../../kit/ask-main';
import type { SuggestionSearchInput } from './metadata-search';

/** A search for them takes ten minutes. The fingerprints of a whole library would fill the window's memory. */
const TRACKS_AT_ONCE = 1000;

/** The next tracks that nobody has searched for yet, but for the first ones. */
export async function findTracksToSearch(offset = 0): Promise<SuggestionSearchInput[]> {
  const tracks = await askMain('track:getAll', { withoutSearchState: true, limit: TRACKS_AT_ONCE, offset });
  const records = await askMain(
    'fingerprint:get-batch',
    tracks.map(({ id }) => id),
  );
  const fingerprints = new Map(records.map((record) => [record.trackId, record]));
  return tracks.map((track) => searchInputFor(track, fingerprints.get(track.id)));
}

export function searchInputFor(
  { id, tags }: Pick<SerializedTrack, 'id' | 'tags'>,
  record?: FingerprintRecord | null,
): SuggestionSearchInput {
  const { title = '', artist = [], album, year, genre, rating } = tags ?? {};
  // A file that could not be read has a record without a fingerprint.
  const heard = record?.fingerprint && record.duration ? record : undefined;
  return {
    trackId: id,
    title,
    artist,
    album,
    year,
    genre,
    rating,
    fingerprint: heard?.fingerprint,
    duration: heard?.duration,
  };
}
