/*
 * Records an online search for each track and invents a result for some. The rows are built in
 * memory and handed to `writeRows` in one call, with the suggestion stored as JSON beside a flag
 * that tells whether there is one.
 */
import type { Database } from 'better-sqlite3';
import type { TagSuggestion } from '../../common/tags';
import { metadataSearchState } from '../../main/database/tables/tag-changes';
import { NEWEST, type SampleTrack } from './collection';
import { writeRows } from './write-rows';

/** All tracks were searched for online, and for one in five the search found better tags that wait for a review. */
export function writeSuggestions(connection: Database, all: SampleTrack[]): void {
  const searchedAt = new Date(NEWEST);
  writeRows(
    connection,
    metadataSearchState,
    all.map((track) => {
      const suggestion = track.id % 5 === 0 ? suggestFor(track, searchedAt) : undefined;
      const suggestionsJson = suggestion ? JSON.stringify(suggestion) : null;
      // The JSON field is there even when it is null. `writeRows` takes its columns from the first
      // row, so leaving the field out there would drop it for all rows.
      return { trackId: track.id, searchedAt, hasSuggestions: suggestion !== undefined, suggestionsJson };
    }),
  );
}

function suggestFor({ id, tags }: SampleTrack, searchedAt: Date): TagSuggestion {
  const { artist = [], title = '', album = '', genre = [], year = 2000, rating = 0 } = tags;
  // An empty album falls back to the title: "Velvet Tides" without an album is found as "Velvet
  // Tides (Remastered)".
  const found = { artist: artist.join(), title, album: `${album || title} (Remastered)`, confidence: 88 };
  const known = { confidence: 88, source: 'discogs' };
  return {
    trackId: id,
    fields: {
      album: { current: album, suggested: found.album, ...known },
      year: { current: year, suggested: year - 1, ...known },
      genre: { current: genre, suggested: ['Electronica'], ...known },
      rating: { current: rating, suggested: 1 + (id % 5), ...known },
    },
    searchedAt: searchedAt.toISOString(),
    source: known.source,
    bestMatch: { ...found, genres: ['Electronica'], labels: [] },
    allResults: [{ ...found, source: known.source, year: year - 1, genres: ['Electronica'] }],
  };
}
