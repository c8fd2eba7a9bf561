/*
 * Connects the genre requests to the genre service, each through the handler that asks for
 * authentication. Statistics, variations, invalid genres and compounds are parts of one cached
 * analysis, so a view that asks for all four need not have the library counted four times.
 */
import { handleWithAuth } from '../../shell/requests';
import type { GenreService } from './genre-service';

export function setupGenreIpcHandlers(genres: GenreService): void {
  // Goes past the cache and counts anew at each request.
  handleWithAuth('genres:get-all', async () => (await genres.analyze()).genres, {
    failure: '[GENRES IPC] Error getting all genres:',
  });
  handleWithAuth('genres:get-statistics', async () => (await genres.getAnalysis()).statistics, {
    failure: '[GENRES IPC] Error getting statistics:',
  });
  handleWithAuth('genres:get-variations', async () => (await genres.getAnalysis()).variations, {
    failure: '[GENRES IPC] Error finding variations:',
  });
  handleWithAuth('genres:get-invalid', async () => (await genres.getAnalysis()).invalid, {
    failure: '[GENRES IPC] Error detecting invalid genres:',
  });
  handleWithAuth('genres:get-compounds', async () => (await genres.getAnalysis()).compounds, {
    failure: '[GENRES IPC] Error finding compound genres:',
  });
  handleWithAuth('genres:count-tracks', (_request, names) => genres.countTracks(names));

  // The requests that change genres need no failure text here: the service catches an error of the
  // edit, logs it and answers with success false.
  handleWithAuth('genres:consolidate', (_request, variations, canonical) =>
    genres.consolidateGenres(variations, canonical),
  );
  handleWithAuth('genres:remove', (_request, genre) => genres.removeGenre(genre));
  handleWithAuth('genres:replace', (_request, genre, replacement) => genres.replaceGenre(genre, replacement));
  handleWithAuth('genres:split-compound', (_request, compound) => genres.splitCompoundGenre(compound));
}
